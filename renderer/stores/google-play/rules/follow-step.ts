import type { Standing } from './standing.ts';
import { type PlayStep, releaseStepOrder, stepNumber } from './steps.ts';

/** The step that is due, when it lies ahead of the one shown and is open. */
export const stepAhead = ({ step, targetStep: target, stepLocked }: Standing): PlayStep | undefined =>
  target && stepNumber(target) > stepNumber(step) && !stepLocked[target] ? target : undefined;

/** Where to go from a locked step. */
export const stepInstead = ({ nextOpenStep }: Standing, locked: PlayStep): PlayStep =>
  nextOpenStep ?? releaseStepOrder[stepNumber(locked) - 2] ?? 'listing';

/** Tells one failure from the next. */
function failureKey(standing: Standing): string {
  if (standing.workflow.testers?.status === 'failed') return 'testers';
  return standing.closedTestPipe?.failed ? `pipe:${standing.submission?.created_at}` : '';
}

/** The wizard moves by itself only when it opens, when the step shown gets done, and once for each new failure. */
export function followStep(before: Standing | undefined, now: Standing): PlayStep | undefined {
  const { step, workflow, stepDone } = now;
  if (workflow.playAppMissing) return undefined;
  if (!before || before.workflow.playAppMissing) return now.targetStep ?? 'listing';
  const failure = failureKey(now);
  if (failure && failure !== failureKey(before)) {
    if (failure !== 'testers') return 'test';
    return now.stepLocked.testers ? 'listing' : 'testers';
  }
  return !workflow.fullyReleased && stepDone[step] && !before.stepDone[step] ? stepAhead(now) : undefined;
}
