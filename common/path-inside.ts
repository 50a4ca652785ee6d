import { realpath } from 'node:fs/promises';
import { basename, dirname, isAbsolute, join, relative, resolve, sep } from 'node:path';

/** Whether `path` lies below `folder`, judged by the texts alone. */
export function isBelow(folder: string, path: string): boolean {
  const way = relative(resolve(folder), resolve(path));
  return way !== '' && way !== '..' && !way.startsWith(`..${sep}`) && !isAbsolute(way);
}

/**
 * The absolute path of something below a folder, whether it exists or not; `undefined` when links lead out of it.
 */
export async function pathInside(folder: string, path: string): Promise<string | undefined> {
  const wanted = resolve(folder, path);
  if (!isBelow(folder, wanted)) return undefined;
  const [home, target] = await Promise.all([realpath(folder), realPathOf(wanted)]);
  return isBelow(home, target) ? wanted : undefined;
}

/** Links are followed as far as the path exists. */
async function realPathOf(path: string): Promise<string> {
  try {
    return await realpath(path);
  } catch (error) {
    const parent = dirname(path);
    if (parent === path) throw error;
    return join(await realPathOf(parent), basename(path));
  }
}
