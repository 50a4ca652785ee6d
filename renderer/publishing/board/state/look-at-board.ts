import { boardCache } from '../../../release/caches/board-cache.ts';
import { velmora } from '../../../ui/bridge.ts';
import { changeWork, workOf } from './board-work.ts';
import { readBoard } from './read-board.ts';

/** What was refused for a finding is told until a later checkup finds it no more. */
export async function addCheckup(projectId: string): Promise<void> {
  const entry = boardCache.entry(projectId);
  const { finding } = workOf(projectId);
  const check = await velmora.publishCheck(projectId, true).catch(() => undefined); // the last one stays
  const isMended = check?.items.every(({ id, status }) => id !== finding || status !== 'fail');
  if (finding && isMended && workOf(projectId).finding === finding)
    changeWork(projectId, { err: undefined, finding: undefined });
  const known = entry.get();
  if (!check || known?.loadedAt === undefined || known.value.check?.at === check.at) return;
  entry.set({ ...known.value, check });
}

/** The newest commit for which each project has had a checkup. */
const fetchedUpTo = new Map<string, string>();

/** Reads the board again. New commits are fetched by a checkup, once: some can't be, as where two changes collide. */
export async function lookAtBoard(projectId: string): Promise<void> {
  const board = await readBoard(projectId).catch(() => undefined); // `useLastRead` tells of it
  if (workOf(projectId).finding) return addCheckup(projectId);
  if (!board?.newCommits) return;
  const newest = board.latest?.sha ?? '';
  if (fetchedUpTo.get(projectId) === newest) return;
  fetchedUpTo.set(projectId, newest);
  await addCheckup(projectId); // then every screen knows of them
}
