import { saysDiskFull } from '../../common/files/writing/disk-full.ts';
import { UpdateError, type UpdateFailure } from '../../desktop/updates.ts';
import type { UpdaterState } from '../../shared/bridge/areas/app.ts';
import { cutText } from '../../shared/text/cut-text.ts';
import { messageOf } from '../operations/errors.ts';

/** What the updater remembers beside its state. */
export interface Progress {
  fetching: boolean;
  /** The person has stopped a download in this run. */
  cancelled: boolean;
  /** Of a forced update. */
  retries: number;
  retryPending: boolean;
}

export type Step = 'nothing' | 'download' | 'retry' | 'giveUp' | 'waitToInstall' | 'install';

const mostTries = 3;
const minute = 60_000;

/** What follows from a state. */
export function nextStep(state: UpdaterState, progress: Progress): Step {
  const { status, forced, forcedStuck, needsMove, cannotAutoInstall } = state;
  const blocked = needsMove || cannotAutoInstall;
  const offered = status === 'available' && !progress.fetching;
  if (status === 'downloaded') return forced && forcedStuck ? 'install' : 'waitToInstall';
  if (!forced) return offered && !blocked && !progress.cancelled ? 'download' : 'nothing';
  if (status === 'error' || (needsMove && status !== 'downloading')) {
    if (forcedStuck || progress.retryPending) return 'nothing';
    return blocked || progress.retries + 1 >= mostTries ? 'giveUp' : 'retry';
  }
  return offered ? 'download' : 'nothing';
}

export interface Probe {
  working: boolean;
  focused: boolean;
  away: boolean;
  /** How long a forced update has waited; 0 for any other. */
  waitedMs: number;
}

export function shouldInstallNow({ working, focused, away, waitedMs }: Probe): boolean {
  if (waitedMs >= 120 * minute) return true;
  return !working && (!focused || away || waitedMs >= 30 * minute);
}

export interface Failure {
  patch: Partial<UpdaterState>;
  /** Only a download by hand is left, for this reason. */
  byHand?: 'unsigned' | 'failed';
}

const causes: Record<UpdateFailure, UpdaterState['cause']> = {
  network: 'network',
  server: 'server',
  writeProtected: 'writeProtected',
  readOnly: 'writeProtected',
  unsigned: undefined,
};

/** What a failed check or download changes; null when the update that was found is still good. */
export function judgeFailure({ status }: UpdaterState, error: unknown): Failure | null {
  const kind = error instanceof UpdateError ? error.kind : undefined;
  const cause = saysDiskFull(error) ? 'diskFull' : kind && causes[kind];
  const patch = { status: 'error', error: cutText(messageOf(error), 120), cause } as const;
  if (kind === 'readOnly') return { patch: { ...patch, needsMove: true } };
  if (kind === 'unsigned') return { patch: { ...patch, cannotAutoInstall: true }, byHand: 'unsigned' };
  if (status === 'available') return null;
  return status === 'downloading' ? { patch } : { patch, byHand: 'failed' };
}
