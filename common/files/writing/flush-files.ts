import { lstat } from 'node:fs/promises';
import { join } from 'node:path';
import { inParallel } from '../../waiting/in-parallel.ts';
import { saysGone } from '../read-if-there.ts';
import { errorCode, flush } from './replace-file.ts';

/**
 * Waits until the disk has these files of a folder; for a folder in it, the names that it holds. What has gone
 * meanwhile, or is in use by another program, isn't waited for.
 */
export async function flushFiles(folder: string, paths: readonly string[]): Promise<void> {
  await inParallel(paths, 16, async (path) => {
    try {
      const state = await lstat(join(folder, path));
      // A link lies in its folder, and opening anything else may never end.
      if (state.isFile() || state.isDirectory()) await flush(join(folder, path));
    } catch (error) {
      if (!saysGone(error) && errorCode(error) !== 'EBUSY') throw error;
    }
  });
}
