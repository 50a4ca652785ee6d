import type { StorePlatform } from '../../../../shared/records/product-code.ts';
import type { FixPushResult } from '../../../../shared/records/publishing/publish-board.ts';
import { makeStore, patch, useStore } from '../../../ui/store.ts';
import type { PreflightFailure } from '../../rules/builds/build-failure.ts';
import type { FixTurnResult } from '../../rules/builds/fix-result.ts';

export type BusyKind = 'build' | 'sync' | 'check' | 'submit' | `fix:${string}`;

export interface Running {
  busy: BusyKind;
  busyTarget?: StorePlatform;
  /** A build that another device asked for. */
  remote?: true;
}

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
  note?: string;
  preFail?: PreflightFailure;
  /** Commits that came from the repository. */
  pulled?: number;
  syncFail?: SyncFailure;
  /** Where the fix of a product with a repository went. */
  fixed?: FixPushResult;
  /** The last fix of a product that was made here. */
  tovaFix?: FixTurnResult;
  needSigning?: boolean;
}

interface BoardWork extends Outcomes {
  running: readonly Running[];
}

const idle: BoardWork = { running: [] };

/** Work outlives the view that started it; the next view finds it, or how it ended. */
const boards = makeStore<Readonly<Record<string, BoardWork>>>({});

export const workOf = (projectId: string): BoardWork => boards.get()[projectId] ?? idle;

export const useBoardWork = (projectId: string): BoardWork => useStore(boards, () => workOf(projectId));

export const changeWork = (projectId: string, fields: Partial<BoardWork>): void =>
  patch(boards, { [projectId]: { ...workOf(projectId), ...fields } });

export const beginWork = (projectId: string, work: Running): void =>
  changeWork(projectId, { running: [...workOf(projectId).running, work] });

export const endWork = (projectId: string, work: Running | undefined): void =>
  changeWork(projectId, { running: workOf(projectId).running.filter((other) => other !== work) });

/** The last fix stays: the person is asked to look at it in the preview before they decide about it. */
export function forgetOutcomes(projectId: string): void {
  const { running, tovaFix } = workOf(projectId);
  patch(boards, { [projectId]: { running, tovaFix } });
}
