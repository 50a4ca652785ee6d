import type { BoardReport } from '../../../../shared/records/publishing/publish-board.ts';
import { boardCache } from '../../../release/caches/board-cache.ts';
import { velmora } from '../../../ui/bridge.ts';
import { friendlyError } from '../../../ui/errors/friendly-error.ts';
import { makeStore, patch, useStore } from '../../../ui/store.ts';

type Entry = ReturnType<typeof boardCache.entry>;

/** All of these by the board's entry, so no account sees what another one has read. */
const reads = new Map<string, Promise<BoardReport>>();

interface LastRead {
  /** An answer without the cloud's records knows of no build, so it doesn't replace a board that does. */
  withoutCloud?: BoardReport;
  /** Why it failed. */
  failure?: string;
}

const lastReads = makeStore<Readonly<Record<string, LastRead | undefined>>>({});

export const lastReadOf = (projectId: string) => lastReads.get()[boardCache.entry(projectId).key];
export const useLastRead = (projectId: string) => useStore(lastReads, () => lastReadOf(projectId));

function keep(entry: Entry, board: BoardReport): void {
  const last = entry.get()?.value;
  const knowsLess = board.buildsUnavailable && last && !last.buildsUnavailable;
  if (!knowsLess) entry.set(board);
  patch(lastReads, { [entry.key]: knowsLess ? { withoutCloud: board } : undefined });
}

/** Reads into `boardCache` after something has changed: a read that began earlier no longer counts. */
export function reloadBoard(projectId: string): Promise<BoardReport> {
  const entry = boardCache.entry(projectId);
  const { key } = entry;
  const read: Promise<BoardReport> = velmora
    .publishBoard(projectId)
    .then((board) => {
      const newest = reads.get(key);
      if (newest === read) keep(entry, board);
      return newest === read ? board : (newest ?? board);
    })
    .catch((failure: unknown) => {
      if (reads.get(key) === read)
        patch(lastReads, { [key]: { ...lastReads.get()[key], failure: friendlyError(failure) } });
      throw failure;
    })
    .finally(() => reads.get(key) === read && reads.delete(key));
  reads.set(key, read);
  return read;
}

/** For everything that polls: joins the read that is under way. */
export const readBoard = (projectId: string): Promise<BoardReport> =>
  reads.get(boardCache.entry(projectId).key) ?? reloadBoard(projectId);
