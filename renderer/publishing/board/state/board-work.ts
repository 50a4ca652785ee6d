import type { FixPushResult } from '../../../../shared/records/publishing/publish-board.ts';
import { type RunningWork, runningOn, useRunningOn } from '../../../release/progress/running-work.ts';
import { makeStore, patch, useStore } from '../../../ui/store.ts';
import type { PreflightFailure } from '../../builds/build-failure.ts';
import type { FixTurnResult } from '../../fixes/fix-result.ts';

/** A pull from the repository that failed. */
export interface SyncFailure {
  message: string;
  needToken: boolean;
  conflict?: string[];
  retry(): unknown;
}

/** What the board's actions have left to show. */
export interface Outcomes {
  err?: string;
  /** The checkup's item that `err` is about. */
  finding?: string;
  note?: string;
  preFail?: PreflightFailure;
  /** Commits that came from the repository. */
  pulled?: number;
  syncFail?: SyncFailure;
  /** Where the fix of a product with a repository went. */
  fixed?: FixPushResult;
  /** The last fix of a product that was made here. */
  tovaFix?: FixTurnResult;
  /** An Android build couldn't begin without a key; `after` is the build that was the last one then. */
  needSigning?: { after: string | undefined };
}

interface BoardWork extends Outcomes {
  running: readonly RunningWork[];
}

const nothing: Outcomes = {};

/** How work has ended outlives the view that began it, and the next view finds it. */
const outcomes = makeStore<Readonly<Record<string, Outcomes>>>({});
const outcomesOf = (projectId: string): Outcomes => outcomes.get()[projectId] ?? nothing;

export const workOf = (projectId: string): BoardWork => ({
  running: runningOn(projectId),
  ...outcomesOf(projectId),
});

export function useBoardWork(projectId: string): BoardWork {
  const running = useRunningOn(projectId);
  return { running, ...useStore(outcomes, () => outcomesOf(projectId)) };
}

export const changeWork = (projectId: string, fields: Outcomes): void =>
  patch(outcomes, { [projectId]: { ...outcomesOf(projectId), ...fields } });

/** The last fix stays: the person is asked to look at it in the preview before they decide about it. */
export function forgetOutcomes(projectId: string): void {
  const { tovaFix } = outcomesOf(projectId);
  patch(outcomes, { [projectId]: { tovaFix } });
}
