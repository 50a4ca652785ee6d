import './oversize.css';
import { useState } from 'react';
import type { OversizeItem, OversizeReport } from '../../../shared/records/publishing/publishing.ts';
import { formatUploadSize, mebibyte } from '../../../shared/text/format-bytes.ts';
import { oversizeMessages } from '../../messages/oversize/oversize-messages.ts';
import { velmora } from '../../ui/bridge.ts';
import { Button, LinkButton } from '../../ui/controls/button.tsx';
import { Check } from '../../ui/controls/field.tsx';
import { SpinnerLine } from '../../ui/controls/tide.tsx';
import { useAction } from '../../ui/hooks/use-action.ts';
import { useLoaded } from '../../ui/hooks/use-loaded.ts';
import { Icon } from '../../ui/icons/icon.tsx';
import { useT } from '../../ui/language/locale.ts';
import { Ledger } from '../../ui/lists/ledger.tsx';
import { Failure } from '../../ui/notices/failure.tsx';
import { pickedBytes } from './picked-bytes.ts';

/** Stands under a panel's error, and speaks up when the upload was too large. */
export function OversizeHelp({ projectId, error }: { projectId: string; error: string }) {
  return error ? <Advice key={`${projectId}:${error}`} projectId={projectId} /> : null;
}

function Advice({ projectId }: { projectId: string }) {
  const t = useT(oversizeMessages);
  const loaded = useLoaded(projectId, () => velmora.oversizeReport(projectId));
  const [ticked, setTicked] = useState<readonly string[]>();
  const [note, setNote] = useState('');
  const change = useAction(async (task: () => Promise<OversizeReport | null>, done: string) => {
    setNote('');
    loaded.replace(await task());
    setTicked(undefined);
    setNote(done);
  });
  if (loaded.state === 'loading') return <SpinnerLine>{t('os.loading')}</SpinnerLine>;
  const report = loaded.value;
  if (!report) return null;
  const picked = ticked ?? report.suggested;
  const fits = report.bytes <= report.limit;
  const exclude = () =>
    change.run(() => velmora.oversizeExclude(projectId, [...picked]), t('os.done', { n: picked.length }));
  return (
    <section className="stack oversize" aria-label={t('os.title')}>
      <p role="status">
        <b>{t(fits ? 'os.fits' : 'os.title')}</b> <span className="muted">{note}</span>
      </p>
      <Failure error={change.error && t('os.failed', { reason: change.error })} />
      {!fits && (
        <LargestItems
          report={report}
          picked={picked}
          setPicked={setTicked}
          busy={change.busy}
          onExclude={exclude}
        />
      )}
      {report.excluded.length > 0 && <small className="faint">{t('os.excludedTitle')}</small>}
      {report.excluded.map((path) => (
        <div key={path} className="spread">
          <code className="cut">{path}</code>
          <LinkButton
            title={t('os.restoreTitle', { path })}
            disabled={change.busy}
            onClick={() => change.run(() => velmora.oversizeRestore(projectId, [path]), '')}
          >
            {t('os.restore')}
          </LinkButton>
        </div>
      ))}
    </section>
  );
}

interface LargestItemsProps {
  report: OversizeReport;
  picked: readonly string[];
  setPicked(paths: readonly string[]): void;
  busy: boolean;
  onExclude(): void;
}

function LargestItems({ report, picked, setPicked, busy, onExclude }: LargestItemsProps) {
  const t = useT(oversizeMessages);
  const { bytes, limit, items } = report;
  const remaining = Math.max(0, bytes - pickedBytes(items, picked));
  const estimate = { mb: formatUploadSize(remaining), over: formatUploadSize(remaining - limit) };
  const toggle = (path: string) =>
    setPicked(picked.includes(path) ? picked.filter((other) => other !== path) : [...picked, path]);
  return (
    <>
      <p className="muted">
        {t('os.summary', { mb: formatUploadSize(bytes), max: `${Math.round(limit / mebibyte)}MB` })}
      </p>
      <Ledger>
        {items.map((item) => (
          <OversizeItemRow
            key={item.path}
            item={item}
            checked={picked.includes(item.path)}
            disabled={busy}
            onToggle={() => toggle(item.path)}
          />
        ))}
      </Ledger>
      {items.some((item) => item.canExclude) && (
        <>
          <div className="spread">
            <span className="muted">
              {picked.length > 0 && t(remaining <= limit ? 'os.after' : 'os.afterStill', estimate)}
            </span>
            <Button size="small" busy={busy} disabled={picked.length === 0} onClick={onExclude}>
              {t('os.exclude', { n: picked.length })}
            </Button>
          </div>
          <small className="faint">{t('os.excludeHint')}</small>
        </>
      )}
      {items.some((item) => !item.canExclude) && <small className="faint">{t('os.usedHelp')}</small>}
    </>
  );
}

interface OversizeItemRowProps {
  item: OversizeItem;
  checked: boolean;
  disabled: boolean;
  onToggle(): void;
}

function OversizeItemRow({ item, checked, disabled, onToggle }: OversizeItemRowProps) {
  const t = useT(oversizeMessages);
  const { path, dir, files, bytes, usedIn, canExclude } = item;
  const reason = canExclude ? t('os.unused') : usedIn ? t('os.usedIn', { file: usedIn }) : t('os.essential');
  const name = dir ? `${path}/` : path;
  return (
    <li>
      <span className="mark">
        {canExclude ? (
          <Check aria-label={name} checked={checked} disabled={disabled} onChange={onToggle} />
        ) : (
          <Icon name="lock" />
        )}
      </span>
      <div className="says">
        <code>{name}</code>
        <small>{dir ? `${t('os.folder', { n: files })} · ${reason}` : reason}</small>
      </div>
      {formatUploadSize(bytes)}
    </li>
  );
}
