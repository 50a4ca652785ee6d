import type { RenameCodeScan, RenamePlan } from '../../../shared/bridge/areas/release/rename.ts';
import { diffLines } from '../../../shared/text/diff-lines.ts';
import { renameMessages } from '../../messages/rename/rename-messages.ts';
import { listed } from '../../ui/labels/listed.ts';
import { useT } from '../../ui/language/locale.ts';
import type { RenameJob } from '../job/rename-job.ts';
import { RenameSwap, renameFieldLabel, renameFieldList } from '../rename-words.tsx';
import { RenameRow } from './rename-row.tsx';

interface RenameImpactListProps {
  job: RenameJob;
  plan: RenamePlan;
  code?: RenameCodeScan;
  /** `key` is `play`, `code`, or that of a store text. */
  tick(key: string, on: boolean): void;
}

export function RenameImpactList(props: RenameImpactListProps) {
  const t = useT(renameMessages);
  return (
    <>
      <section>
        <h4>{t('rename.will')}</h4>
        <WillChange {...props} />
      </section>
      <section>
        <h4>{t('rename.you')}</h4>
        <NeedsYou {...props} />
      </section>
      <section>
        <h4>{t('rename.keep')}</h4>
        <p className="muted">{t('rename.keepSub')}</p>
      </section>
    </>
  );
}

function WillChange({ job, plan, code, tick }: RenameImpactListProps) {
  const t = useT(renameMessages);
  const n = code?.edits.length ?? 0;
  return (
    <ul>
      <RenameRow title={t('rename.step.apple')}>
        <RenameSwap a={plan.apple.name || plan.store} b={job.store} />
        {t.word(`rename.apple.${plan.apple.state}`)}
      </RenameRow>
      <RenameRow
        title={t('rename.step.play')}
        check={job.play}
        disabled={!plan.play}
        onCheck={(on) => tick('play', on)}
      >
        {plan.play && <RenameSwap a={plan.store} b={job.store} />}
        {t(plan.play ? 'rename.play' : 'rename.playNone')}
      </RenameRow>
      <RenameRow title={t('rename.code')} check={job.code} disabled={!n} onCheck={(on) => tick('code', on)}>
        {code?.current && n > 0 && <RenameSwap a={code.current} b={job.short} />}
        {code && (n ? t('rename.codeN', { n }) : t('rename.codeNone'))}
      </RenameRow>
      {plan.changes.map(({ key, before, after }) => (
        <RenameRow
          key={key}
          title={renameFieldLabel(t, key)}
          check={job.changes.some((change) => change.key === key)}
          onCheck={(on) => tick(key, on)}
        >
          {t(key === 'privacy' ? 'rename.privacyNow' : 'rename.seen')}
          {diffLines(before, after).map((line, at) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: a text may hold a line twice
            <span key={at} className="rename-diff">
              <del>{line.before}</del>
              <ins>{line.after}</ins>
            </span>
          ))}
        </RenameRow>
      ))}
      <RenameRow title={t('rename.tovaName')}>
        <RenameSwap a={plan.product} b={job.store} />
        {t('rename.now')}
      </RenameRow>
    </ul>
  );
}

function NeedsYou({ plan, code }: RenameImpactListProps) {
  const t = useT(renameMessages);
  const manual = listed(code?.manual ?? []);
  const lines = [
    (plan.graphic || plan.androidShots) && t('rename.you.graphic'),
    t('rename.you.langs'),
    t('rename.you.accounts'),
    plan.billing && t('rename.you.billing'),
    plan.tooLong.length > 0 && t('rename.you.long', { list: renameFieldList(t, plan.tooLong) }),
  ].filter((line) => line !== false);
  return (
    <ul>
      <RenameRow title={t('rename.you.shots')}>{t('rename.you.shotsSub')}</RenameRow>
      <RenameRow title={t('rename.you.ui')}>
        {t('rename.you.uiSub')}
        {manual && <span>{t('rename.you.manual', { list: manual })}</span>}
      </RenameRow>
      <RenameRow title={t('rename.you.tm')}>{t('rename.you.tmSub')}</RenameRow>
      {lines.map((line) => (
        <li key={line} className="rename-row plain">
          <span>{line}</span>
        </li>
      ))}
    </ul>
  );
}
