import type { RemoteBuildEvent } from '../../../../shared/records/publishing/publishing.ts';
import { beginWork, endWork, type RunningWork } from '../../../release/progress/running-work.ts';
import { friendlyError } from '../../../ui/errors/friendly-error.ts';
import { changeWork, type Outcomes, workOf } from './board-work.ts';
import { reloadBoard } from './read-board.ts';

const cleared: Outcomes = {
  err: undefined,
  note: undefined,
  pulled: undefined,
  syncFail: undefined,
  preFail: undefined,
};

export const showFailure = (projectId: string, failure: unknown): void =>
  changeWork(projectId, { err: friendlyError(failure) });

/** A failure leaves the board as it was, and is told by `readFailures`. */
export async function loadBoard(projectId: string): Promise<void> {
  await reloadBoard(projectId).catch(() => {});
}

/**
 * The board is busy until it shows what the action has brought about. Answers nothing when that failed. What `next`
 * begins after a success is under way before this ends, so nothing else comes in between.
 */
export async function runWork<Answer>(
  projectId: string,
  work: RunningWork,
  action: () => Promise<Answer>,
  next?: (answer: Answer) => unknown,
): Promise<Answer | undefined> {
  // Not every way here passes a disabled button, and the main process would do it twice.
  const isSame = ({ busy, busyTarget }: RunningWork) => busy === work.busy && busyTarget === work.busyTarget;
  if (workOf(projectId).running.some(isSame)) return undefined;
  changeWork(projectId, cleared);
  beginWork(projectId, work);
  let done: { answer: Answer } | undefined;
  try {
    done = { answer: await action() };
  } catch (failure) {
    showFailure(projectId, failure);
  }
  await loadBoard(projectId);
  if (done) next?.(done.answer);
  endWork(projectId, work);
  return done?.answer;
}

/** An end without a start tells that a build has reached TestFlight. */
export async function handleRemoteBuild(event: RemoteBuildEvent): Promise<void> {
  const { projectId, target } = event;
  if (event.phase === 'start') {
    changeWork(projectId, { err: undefined });
    return beginWork(projectId, { busy: 'build', busyTarget: target, remote: true });
  }
  const ended = workOf(projectId).running.findLast((work) => work.remote && work.busyTarget === target);
  if (!event.ok && event.error) showFailure(projectId, event.error);
  await loadBoard(projectId);
  endWork(projectId, ended);
}
