import type { RemoteBuildEvent } from '../../../../shared/records/publishing/publishing.ts';
import { beginWork, endWork, type RunningWork } from '../../../release/progress/running-work.ts';
import { friendlyError } from '../../../ui/errors/friendly-error.ts';
import { changeWork, type Outcomes, workOf } from './board-work.ts';
import { addCheckup } from './look-at-board.ts';
import { reloadBoard } from './read-board.ts';

const cleared: Outcomes = {
  err: undefined,
  finding: undefined,
  note: undefined,
  pulled: undefined,
  syncFail: undefined,
  preFail: undefined,
};

export const showFailure = (projectId: string, failure: unknown, finding?: string): void =>
  changeWork(projectId, { err: friendlyError(failure), finding });

/** A failure leaves the board as it was, and is told by `lastReads`. */
export async function loadBoard(projectId: string): Promise<void> {
  await reloadBoard(projectId).catch(() => {});
  // The last checkup may not know yet what was refused, and its remedy, or that it has been put right.
  if (workOf(projectId).finding) void addCheckup(projectId);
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
    changeWork(projectId, { err: undefined, finding: undefined });
    return beginWork(projectId, { busy: 'build', busyTarget: target, remote: true });
  }
  const ended = workOf(projectId).running.findLast((work) => work.remote && work.busyTarget === target);
  if (!event.ok && event.error) {
    const { error: message, finding } = event;
    showFailure(projectId, { message, forUser: finding !== undefined }, finding);
  }
  await loadBoard(projectId);
  endWork(projectId, ended);
}
