import { spawnSync } from 'node:child_process';
import { cpSync, mkdtempSync, truncateSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

const run = (script: string, folder: string) =>
  spawnSync('sh', ['-c', `PATH="$PATH:/usr/sbin"; ${script}`, 'sh', folder], { encoding: 'utf8' }).stdout;

/** The files that have no place on the disk yet, as nobody has flushed them. */
const heldBack = (folder: string): string[] =>
  run('find "$1" -type f -size +0 -exec filefrag -v {} +', folder)
    .split(/^File size of /m)
    .filter((places) => places.includes('delalloc'))
    .map((places) => places.slice(folder.length + 1, places.search(/ is \d+ \(/)));

/** Not every system tells, nor a folder that lies in memory. */
export function canActOutPowerCuts(): boolean {
  const folder = mkdtempSync(join(tmpdir(), 'tova-disk-'));
  writeFileSync(join(folder, 'new'), 'new');
  return process.platform === 'linux' && heldBack(folder).length === 1;
}

/** For tests: a copy of the folder as it is found when the power fails right after this work. */
export async function afterPowerCut(folder: string, work: () => Promise<unknown>): Promise<string> {
  run('find "$1" -type f -exec sync {} +', folder);
  await work();
  const lost = heldBack(folder);
  const found = mkdtempSync(join(tmpdir(), 'tova-power-cut-'));
  cpSync(folder, found, { recursive: true, preserveTimestamps: true, verbatimSymlinks: true });
  for (const path of lost) truncateSync(join(found, path));
  return found;
}
