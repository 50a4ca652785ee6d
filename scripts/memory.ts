import { readdir, readFile } from 'node:fs/promises';

/**
 * What a process and all it has started hold in memory, in MB. What several share is counted once.
 * undefined where the system doesn't tell.
 */
export async function memoryOf(root: number): Promise<number | undefined> {
  if (process.platform !== 'linux') return undefined;
  const parents = new Map<number, number>();
  for (const name of await readdir('/proc')) {
    const state = /^\d+$/.test(name) ? await readIfRunning(`/proc/${name}/stat`) : '';
    // The program's name stands in brackets and may hold anything.
    const parent = /^\) \S (\d+)/.exec(state.slice(state.lastIndexOf(')')))?.[1];
    if (parent) parents.set(Number(name), Number(parent));
  }
  const belongs = (pid: number | undefined): boolean =>
    pid !== undefined && (pid === root || belongs(parents.get(pid)));
  let kilobytes = 0;
  for (const pid of [...parents.keys()].filter(belongs)) {
    const [, share = 0] = /^Pss:\s+(\d+)/m.exec(await readIfRunning(`/proc/${pid}/smaps_rollup`)) ?? [];
    kilobytes += Number(share);
  }
  return Math.round(kilobytes / 1000);
}

const readIfRunning = (path: string) => readFile(path, 'utf8').catch(() => '');
