import { basename, dirname, join, relative, sep } from 'node:path';
import { makeQueues } from '../../../common/waiting/queue.ts';

/**
 * Beside the projects lies a second copy of what no version holds, while a program runs in one: what empties a
 * project's folder, or deletes its `.git`, leaves this one.
 */
export const keptIn = (root: string): string => join(root, '.kept');
export const keptOf = (projectDir: string): string => join(keptIn(dirname(projectDir)), basename(projectDir));

/** How many programs run in each project now. */
export const atWork = new Map<string, number>();
/** Nobody writes a file while it is copied or put back. */
export const inProject = makeQueues();

/**
 * For who writes keys or the chat: the change also reaches a copy that is kept now. Else an older one might come back,
 * or one that the person has deleted.
 */
export async function changeKept(path: string, change: (path: string) => Promise<void>): Promise<void> {
  const projectDir = [...atWork.keys()].find((dir) => path.startsWith(dir + sep));
  if (projectDir === undefined) return change(path);
  await inProject(projectDir, async () => {
    if (atWork.has(projectDir)) await change(join(keptOf(projectDir), relative(projectDir, path)));
    await change(path);
  });
}
