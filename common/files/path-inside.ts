import { lstat, realpath } from 'node:fs/promises';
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
  return target !== undefined && isBelow(home, target) ? wanted : undefined;
}

/**
 * Where a path leads, as far as it exists; `undefined` behind a link to nothing, since whatever is written there
 * would land at the link's target.
 */
export async function realPathOf(path: string): Promise<string | undefined> {
  const real = await realpath(path).catch(() => undefined);
  const parent = dirname(path);
  if (real !== undefined || parent === path) return real;
  const isLink = await lstat(path).then(
    (state) => state.isSymbolicLink(),
    () => false,
  );
  const folder = isLink ? undefined : await realPathOf(parent);
  return folder && join(folder, basename(path));
}
