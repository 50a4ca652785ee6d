import type { BoardReport } from '../../../../shared/records/publishing/publish-board.ts';
import { boardCache } from '../../../release/caches/board-cache.ts';
import { velmora } from '../../../ui/bridge.ts';
import { friendlyError } from '../../../ui/errors/friendly-error.ts';
import { makeStore, patch, useStore } from '../../../ui/store.ts';

const reads = new Map<string, Promise<BoardReport>>();

/** An answer without the cloud's records knows of no build, so it doesn't replace a board that does. */
const withoutCloud = makeStore<Readonly<Record<string, BoardReport | undefined>>>({});

export const useBoardWithoutCloud = (projectId: string) => useStore(withoutCloud, (all) => all[projectId]);

/** Why the last read failed; the next one that works takes it back. */
export const readFailures = makeStore<Readonly<Record<string, string | undefined>>>({});

function keep(projectId: string, board: BoardReport): void {
  const last = boardCache.get(projectId)?.value;
  const knowsLess = board.buildsUnavailable && last && !last.buildsUnavailable;
  if (!knowsLess) boardCache.set(projectId, board);
  patch(withoutCloud, { [projectId]: knowsLess ? board : undefined });
  patch(readFailures, { [projectId]: undefined });
}

/** Reads into `boardCache` after something has changed: a read that began earlier no longer counts. */
export function reloadBoard(projectId: string): Promise<BoardReport> {
  const read: Promise<BoardReport> = velmora
    .publishBoard(projectId)
    .then((board) => {
      const newest = reads.get(projectId);
      if (newest === read) keep(projectId, board);
      return newest === read ? board : (newest ?? board);
    })
    .catch((failure: unknown) => {
      if (reads.get(projectId) === read) patch(readFailures, { [projectId]: friendlyError(failure) });
      throw failure;
    })
    .finally(() => reads.get(projectId) === read && reads.delete(projectId));
  reads.set(projectId, read);
  return read;
}

/** For everything that polls: joins the read that is under way. */
export const readBoard = (projectId: string): Promise<BoardReport> =>
  reads.get(projectId) ?? reloadBoard(projectId);
