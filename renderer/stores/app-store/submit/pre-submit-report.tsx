import './pre-submit-report.css';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { Fold } from '../../../ui/controls/fold.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { Ledger, LedgerRow } from '../../../ui/lists/ledger.tsx';
import type { ReleaseT } from '../../pieces/release-words.ts';
import type { PreSubmitIssue } from './pre-submit-issues.ts';
import type { PreSubmitFindings } from './run-pre-submit-checks.ts';

interface ReportLine {
  head: string;
  sub?: string;
  tech?: string;
}

function linesOf(issue: PreSubmitIssue, t: ReleaseT): ReportLine[] {
  switch (issue.kind) {
    case 'play':
      return issue.problems.map(({ path, title, kind, button = '', detail }) => ({
        head: t(`iosr.play.h.${kind}`, { page: path === '/' ? t('iosr.play.home') : title || path, button }),
        sub: t('iosr.play.sub'),
        tech: detail,
      }));
    case 'playNote':
      return [{ head: t(`iosr.play.${issue.note}`, { pages: issue.pages, clicked: issue.clicked }) }];
    case 'code':
      return [{ head: issue.title, sub: issue.detail }];
    case 'stale':
      return [{ head: t('iosr.pre.staleH'), sub: t('iosr.pre.staleSub', { n: issue.n }) }];
    case 'platform':
      return [{ head: t('iosr.pre.platformH', { word: issue.word }), sub: t('iosr.pre.platformSub') }];
    case 'medical':
      return [{ head: t('iosr.pre.medicalH'), sub: t('iosr.pre.medicalSub') }];
  }
}

/** What was found before a submission: first what Apple would reject, then the notes. */
export function PreSubmitReport({
  issues,
  timedOut,
  submitText,
}: PreSubmitFindings & { submitText: string }) {
  const t = useT(releaseMessages);
  const lines = (block: boolean) =>
    issues.flatMap((issue) => (issue.block === block ? linesOf(issue, t) : []));
  const blocking = lines(true);
  const notes = [...(timedOut ? [{ head: t('iosr.pre.timeout') }] : []), ...lines(false)];
  return (
    <div className="pre-submit">
      <ReportLines title={t('iosr.pre.blockH')} lines={blocking} blocks />
      <ReportLines title={t('iosr.pre.noteH')} lines={notes} />
      <p className="muted">{blocking.length > 0 ? t('iosr.pre.blockWhy') : submitText}</p>
    </div>
  );
}

function ReportLines({ title, lines, blocks }: { title: string; lines: ReportLine[]; blocks?: boolean }) {
  const t = useT(releaseMessages);
  if (lines.length === 0) return null;
  return (
    <>
      <h4>{title}</h4>
      <Ledger>
        {lines.map(({ head, sub, tech }) => (
          <LedgerRow key={`${head} ${tech}`} failed={blocks} icon={blocks ? 'x' : 'info'}>
            {head}
            {sub && <small>{sub}</small>}
            {tech && (
              <Fold summary={t('iosr.play.tech')}>
                <code>{tech}</code>
              </Fold>
            )}
          </LedgerRow>
        ))}
      </Ledger>
    </>
  );
}
