import type { PlaytestResult } from '../../../../shared/bridge/areas/release/play-store.ts';
import { loadReleaseDraft } from '../../../release/draft/release-draft.ts';
import { velmora } from '../../../ui/bridge.ts';
import { type PreSubmitIssue, playtestIssue, preSubmitIssues } from './pre-submit-issues.ts';

const checksMs = 60_000;
const playtestMs = 180_000;

const untried: PlaytestResult = {
  status: 'skipped',
  reason: 'noPreview',
  pages: 0,
  clicked: 0,
  problems: [],
};

export interface PreSubmitFindings {
  issues: PreSubmitIssue[];
  /** Something didn't answer in time, so there may be more. */
  timedOut: boolean;
}

/** Never fails: what has failed or is late has no value. */
function within<Value>(ms: number, work: Promise<Value>): Promise<{ value?: Value; late?: true }> {
  return new Promise((resolve) => {
    const timer = setTimeout(() => resolve({ late: true }), ms);
    work
      .then(
        (value) => resolve({ value }),
        () => resolve({}),
      )
      .finally(() => clearTimeout(timer));
  });
}

/** Looks for what Apple most often rejects an app for, and tries the app as a reviewer would. */
export async function runPreSubmitChecks(
  projectId: string,
  { fixTitle, declared }: { fixTitle: string; declared: boolean },
): Promise<PreSubmitFindings> {
  const trying = velmora.reviewPlaytest(projectId).catch(() => untried);
  const reading = velmora.publishBoard(projectId).catch(() => undefined);
  const checking = reading.then((board) => board?.check ?? velmora.publishCheck(projectId, true));
  const [playtest, board, check, draft] = await Promise.all([
    within(playtestMs, trying),
    within(checksMs, reading),
    within(checksMs, checking),
    within(checksMs, loadReleaseDraft(projectId)),
  ]);
  const listing = draft.value?.listing;
  const issues = preSubmitIssues({
    board: board.value,
    check: check.value,
    category: listing?.category,
    texts: [listing?.title, listing?.shortDescription, listing?.description].join('\n'),
    declared,
  });
  return {
    issues: [...issues, playtestIssue(playtest.value, fixTitle)],
    timedOut: Boolean(board.late || check.late || draft.late),
  };
}
