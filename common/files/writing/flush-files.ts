import { execFile } from 'node:child_process';
import { lstat } from 'node:fs/promises';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { inParallel } from '../../waiting/in-parallel.ts';
import { within } from '../../waiting/within.ts';
import { saysGone } from '../read-if-there.ts';
import { errorCode, flush } from './replace-file.ts';

/** With more, it takes less time to write all that the system still holds back than to ask for each file. */
const manyFiles = 1000;
/** Unless another program is just writing a film. What the disk has by then makes the single files quick. */
const patienceMs = 2000;

/**
 * Waits until the disk has these files of a folder; for a folder in it, the names that it holds. What has gone
 * meanwhile, or is in use by another program, isn't waited for.
 */
export async function flushFiles(folder: string, paths: readonly string[]): Promise<void> {
  if (paths.length > manyFiles && (await within(patienceMs, flushFileSystem(folder)))) return;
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

/** Answers whether this system has a program for it. */
const flushFileSystem = async (folder: string): Promise<boolean> =>
  process.platform === 'linux' &&
  promisify(execFile)('sync', ['-f', folder]).then(
    () => true,
    () => false,
  );
