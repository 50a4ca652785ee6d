import { familyOf, readIfRunning } from './process-family.ts';

/** What a process and all it has started hold in memory, in MB, as Linux tells. What several share is counted once. */
export async function memoryOf(root: number): Promise<number> {
  let kilobytes = 0;
  for (const { pid } of await familyOf(root)) kilobytes += await share(pid, 'Pss');
  return Math.round(kilobytes / 1000);
}

/** One process's data in MB, without the programs' code: what a leak would let grow. */
export const ownMemoryOf = async (pid: number) => Math.round((await share(pid, 'Pss_Anon')) / 1000);

async function share(pid: number, kind: 'Pss' | 'Pss_Anon'): Promise<number> {
  const lines = await readIfRunning(`/proc/${pid}/smaps_rollup`);
  return Number(new RegExp(`^${kind}:\\s+(\\d+)`, 'm').exec(lines)?.[1] ?? 0);
}
