import { publishMessages } from '../../../../../shared/messages/publish/publish-messages.ts';
import { sendProductionUpdate } from '../../../../release/google-play/production-update.ts';
import type { AndroidUpdate } from '../../../../release/progress/android-update.ts';
import { velmora } from '../../../../ui/bridge.ts';
import { Button } from '../../../../ui/controls/button.tsx';
import { ErrorText } from '../../../../ui/errors/error-text.tsx';
import { ReleaseErrorText } from '../../../../ui/errors/release-error-text.tsx';
import { remedyFor } from '../../../../ui/errors/release-errors.ts';
import { useAction } from '../../../../ui/hooks/use-action.ts';
import { useT } from '../../../../ui/language/locale.ts';
import { Says } from '../../../../ui/signs/sign.tsx';

interface UpdateRowProps {
  projectId: string;
  update?: AndroidUpdate;
  /** The error of the build's last submission. */
  failed?: string;
  /** The version of a build that only went to internal testing. */
  blocked?: string;
  disabled: boolean;
  onChanged(): void;
  onRebuild(): void;
}

/** The last step of an app that is live on Google Play: its next version. */
export function UpdateRow(row: UpdateRowProps) {
  const t = useT(publishMessages);
  const { update, blocked, disabled, onRebuild } = row;
  if (!update && blocked) {
    return (
      <Says
        sign="next"
        title={t('focus.h.andInternalOnly', { v: blocked })}
        note={t('focus.h.andInternalOnlyText')}
      >
        <Button look="primary" disabled={disabled} onClick={onRebuild}>
          {t('pubb.rebuild')}
        </Button>
      </Says>
    );
  }
  if (!update) return <Says sign="passed" title={t('pubb.and.allDone')} note={t('focus.h.andLiveText')} />;
  if (update.manual) return <ManualUpdate update={update} />;
  if (!update.sent) return <ReadyUpdate {...row} update={update} />;
  return (
    <Says
      sign="waiting"
      title={t('focus.h.andUpdateSent', { v: update.version })}
      note={t('focus.h.andUpdateSentText')}
    />
  );
}

function ManualUpdate({ update: { version, consoleUrl } }: { update: AndroidUpdate }) {
  const t = useT(publishMessages);
  const open = useAction((url: string) => velmora.openPlayConsole(url));
  const note = (
    <>
      <p>{t('focus.h.andUpdateManualText')}</p>
      {open.error && (
        <div role="alert">
          <ErrorText text={open.error} />
        </div>
      )}
    </>
  );
  return (
    <Says sign="due" title={t('focus.h.andUpdateManual', { v: version })} note={note}>
      {consoleUrl && (
        <Button look="primary" busy={open.busy} onClick={() => open.run(consoleUrl)}>
          {t('focus.h.openPlay')}
        </Button>
      )}
    </Says>
  );
}

function ReadyUpdate({
  projectId,
  update,
  failed = update.failed,
  disabled,
  onChanged,
  onRebuild,
}: UpdateRowProps & { update: AndroidUpdate }) {
  const t = useT(publishMessages);
  const send = useAction(async () => (await sendProductionUpdate(projectId, update)) && onChanged());
  const hasFailed = Boolean(send.error) || failed !== undefined;
  const remedy = remedyFor(failed ?? '');
  const note = (
    <>
      {!hasFailed && <p>{t('focus.h.andUpdateText')}</p>}
      {hasFailed && (
        <div role="alert">
          {send.error ? <ErrorText text={send.error} /> : <ReleaseErrorText raw={failed} />}
        </div>
      )}
    </>
  );
  return (
    <Says
      sign={hasFailed ? 'failed' : 'next'}
      title={t(hasFailed ? 'focus.h.andUpdateFailed' : 'focus.h.relUpdate', { v: update.version })}
      note={note}
    >
      {remedy === 'resend' && (
        <Button look="primary" busy={send.busy} disabled={disabled} onClick={send.run}>
          {t(hasFailed ? 'pubb.resubmit' : 'focus.h.relUpdateBtn')}
        </Button>
      )}
      {hasFailed && (
        <Button look={remedy === 'rebuild' ? 'primary' : undefined} disabled={disabled} onClick={onRebuild}>
          {t('pubb.rebuild')}
        </Button>
      )}
    </Says>
  );
}
