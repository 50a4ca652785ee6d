import { lstat, mkdtemp, readdir, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { isRunning } from '../../../common/processes/is-running.ts';

/** Its name tells which process works in it. */
export const makeImportFolder = (): Promise<string> => mkdtemp(join(tmpdir(), `tova-import-${process.pid}-`));

export const removeImportFolder = (folder: string): Promise<void> =>
  rm(folder, { recursive: true, force: true }).catch((error: unknown) => {
    console.warn(`[import] ${folder} stays:`, error);
  });

/** Removes what this user's killed imports have left. */
export async function clearImportFolders(): Promise<void> {
  for (const name of await readdir(tmpdir())) {
    const maker = Number(/^tova-import-(\d+)-\w{6}$/.exec(name)?.[1]);
    if (!maker || isRunning(maker)) continue;
    const folder = join(tmpdir(), name);
    const found = await lstat(folder);
    if (found.isDirectory() && found.uid === (process.getuid?.() ?? found.uid))
      await removeImportFolder(folder);
  }
}
