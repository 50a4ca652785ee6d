import { submissionStatus } from '../../builds/progress.ts';
import type { Release, StoredSubmission } from '../../builds/releases.ts';
import type { Cloud } from '../../cloud.ts';
import { playOf, taskAt } from './tasks.ts';

export const required = { testers: 12, days: 14 };

export const deliveredToPlay = ({ submissions }: Release, now: number): StoredSubmission[] =>
  submissions.filter((one) => one.platform === 'android' && submissionStatus(one, now) === 'done');

/** Everybody on the list joins as soon as there is something to test. */
export function closedTestOf({ now: clock, settings }: Cloud, release: Release) {
  const now = clock();
  const { tasks, testStartedAt, productionAccessAt } = playOf(release);
  const testersApplied = taskAt(tasks.testers, now)?.status === 'verified';
  const released = deliveredToPlay(release, now).findLast(({ track }) => track === 'closed');
  const ready = testersApplied && released !== undefined;
  const optedIn = ready ? (release.draft?.testers.length ?? 0) : null;
  const days = Math.min(required.days, Math.floor((now - (testStartedAt ?? now)) / settings.testDayMs));
  const eligible = days >= required.days && (optedIn ?? 0) >= required.testers;
  const applied = productionAccessAt && (now < productionAccessAt ? 'in_review' : 'granted');
  const productionState = applied || (eligible ? 'eligible' : 'not_eligible');
  return { testersApplied, released, ready, optedIn, days, productionState };
}
