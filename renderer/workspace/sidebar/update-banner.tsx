import type { UpdaterState } from '../../../shared/bridge/areas/app.ts';
import { workspaceMessages } from '../../messages/workspace/workspace-messages.ts';
import { noteLines, showsUpdateBanner } from '../../settings/updates/update-rules.ts';
import { velmora } from '../../ui/bridge.ts';
import { Button } from '../../ui/controls/button.tsx';
import { Fold } from '../../ui/controls/fold.tsx';
import { onFirstClick } from '../../ui/controls/input/first-click.ts';
import { useT } from '../../ui/language/locale.ts';
import { Progress } from '../../ui/lists/steps.tsx';
import { useStore } from '../../ui/store.ts';
import { turns } from '../state/turns.ts';

/** A newer version, from the moment it is found until it is installed. */
export function UpdateBanner({ update }: { update: UpdaterState }) {
  const t = useT(workspaceMessages);
  // In any product: a restart would cut off work that is out of sight too.
  const busy = useStore(
    turns,
    ({ sending, productRuns }) => Object.keys({ ...sending, ...productRuns }).length > 0,
  );
  if (!showsUpdateBanner(update, busy)) return null;
  const { status, version: v = '', forced } = update;
  const percent = Math.round(update.percent ?? 0);
  const notes = [...new Set(noteLines(update.notes))];
  const downloading = t('update.downloading', { v, p: percent });
  const news = status === 'downloaded' ? 'ready' : status === 'error' ? 'failed' : 'available';
  return (
    <div className="seed-banner update-banner">
      <p role="status">{t(`update.${news}`, { v })}</p>
      {status === 'error' && update.cause && (
        <small className="faint">{t(`update.cause.${update.cause}`)}</small>
      )}
      {notes.length > 0 && (
        <Fold summary={t('update.notes')}>
          <ul>
            {notes.map((line) => (
              <li key={line}>{line}</li>
            ))}
          </ul>
        </Fold>
      )}
      {status === 'downloading' && (
        <div title={downloading}>
          <Progress value={Math.max(2, percent) / 100} label={downloading} />
          {percent}%
        </div>
      )}
      {!(status === 'downloading' && forced) && <NextStep status={status} />}
      {status === 'downloaded' && <small className="faint">{t('update.autoHint')}</small>}
    </div>
  );
}

/** One button through all steps, so that it keeps the keyboard. */
function NextStep({ status }: Pick<UpdaterState, 'status'>) {
  const t = useT(workspaceMessages);
  const steps = {
    available: ['update.download', 'primary', velmora.updateDownload],
    error: ['update.retry', 'plain', velmora.updateDownload],
    downloading: ['update.cancel', 'plain', velmora.updateCancel],
    downloaded: ['update.restart', 'primary', velmora.updateInstall],
  } as const;
  if (status === 'idle' || status === 'checking') return null;
  const [label, look, act] = steps[status];
  return (
    <Button look={look} size="small" onClick={onFirstClick(act)}>
      {t(label)}
    </Button>
  );
}
