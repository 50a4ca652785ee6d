import { storePlatforms } from '../../../shared/products/store-platforms.ts';
import { osStatuses } from '../../../shared/release/os-status.ts';
import { goesTo, storeRowOf } from '../../../shared/release/store-rows.ts';
import { boardCache } from '../../release/caches/board-cache.ts';
import { usePublishExtras } from '../../release/caches/use-publish-extras.ts';
import { useProjectChange } from '../../release/cloud-app/use-project-change.ts';
import { usePolling } from '../../ui/hooks/time/use-polling.ts';
import { useLoaded } from '../../ui/hooks/use-loaded.ts';
import { readBoard } from '../board/state/read-board.ts';
import { loadBoard } from '../board/state/run-work.ts';

export type Sides = ReturnType<typeof useSides>;

/** Where each system of an app stands, for where its board is closed; `all` begins with the iPhone. */
export function useSides(projectId: string) {
  const read = useLoaded(projectId, () => readBoard(projectId));
  usePolling(read.reload, 60_000);
  useProjectChange(projectId, () => loadBoard(projectId));
  const known = boardCache.useKnown(projectId);
  const board = known?.value;
  const newest = known?.loadedAt === undefined ? undefined : board;
  const extras = usePublishExtras(projectId, true, newest, goesTo(board, 'ios'));
  const statuses = board && osStatuses(board, extras);
  const all = statuses
    ? storePlatforms
        .filter((os) => board.source.targets.includes(os) || storeRowOf(board, os))
        .map((os) => statuses[os])
    : [];
  return { board, extras, all, loading: read.state === 'loading', error: read.error };
}
