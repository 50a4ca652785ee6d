import type { StorePlatform } from '../../../shared/records/product-code.ts';
import type { BoardReport } from '../../../shared/records/publishing/publish-board.ts';
import { boardPackages } from '../../../shared/release/builds.ts';
import { type FailedBuild, firstErrorLine, rawFailure } from './build-failure.ts';

export const dayMs = 86_400_000;

interface BuildFailureStats {
  /** Failed builds since the last ready one, and in the last 24 hours. */
  streak: number;
  day: number;
  /** The last two failures look alike. */
  same: boolean;
}

const signature = (build?: FailedBuild) => build && firstErrorLine(rawFailure(build))?.replace(/\d+/g, '#');

export function buildFailureStats(
  board: BoardReport,
  target: StorePlatform,
  now = Date.now(),
): BuildFailureStats {
  const builds = boardPackages(board.source, board.builds, target).sort(
    (a, b) => Date.parse(b.created_at) - Date.parse(a.created_at),
  );
  const lastReady = builds.findIndex(({ status }) => status === 'ready');
  const failed = builds.filter(({ status }) => status === 'failed');
  const streak = failed.filter((build) => lastReady < 0 || builds.indexOf(build) < lastReady).length;
  const newest = signature(failed[0]);
  return {
    streak,
    day: failed.filter(({ created_at }) => now - Date.parse(created_at) < dayMs).length,
    same: streak >= 2 && Boolean(newest) && newest === signature(failed[1]),
  };
}

const shouldStopAutoFix = ({ streak, day, same }: BuildFailureStats): boolean =>
  streak > 2 || day > 2 || same;

export const autoFixStopped = (board: BoardReport, target: StorePlatform, now = Date.now()): boolean =>
  Boolean(board.source.tova) && shouldStopAutoFix(buildFailureStats(board, target, now));
