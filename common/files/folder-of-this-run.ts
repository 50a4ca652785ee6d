import { readdir, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { isRunning } from '../processes/is-running.ts';

/** A folder inside `parent` for this process alone. Those that killed ones have left are removed. */
export async function folderOfThisRun(parent: string): Promise<string> {
  for (const name of await readdir(parent).catch(() => [])) {
    const isLeft = Number(name) === process.pid || !isRunning(Number(name));
    if (isLeft) await rm(join(parent, name), { recursive: true, force: true });
  }
  return join(parent, String(process.pid));
}
