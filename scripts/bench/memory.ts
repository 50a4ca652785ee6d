import { familyOf, readIfRunning } from './process-family.ts';

/**
 * What a process and all it has started hold in memory, in MB. What several share is counted once.
 * undefined where the system doesn't tell.
 */
export async function memoryOf(root: number): Promise<number | undefined> {
  if (process.platform !== 'linux') return undefined;
  let kilobytes = 0;
  for (const { pid } of await familyOf(root)) {
    const [, share = 0] = /^Pss:\s+(\d+)/m.exec(await readIfRunning(`/proc/${pid}/smaps_rollup`)) ?? [];
    kilobytes += Number(share);
  }
  return Math.round(kilobytes / 1000);
}
