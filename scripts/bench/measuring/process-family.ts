import { readdir, readFile } from 'node:fs/promises';

export interface FamilyMember {
  pid: number;
  /** How long it has kept a processor busy, with the children that have ended. */
  busyMs: number;
}

const tickMs = 10;

/** A process and all it has started, as Linux tells of them. */
export async function familyOf(root: number): Promise<FamilyMember[]> {
  const all = new Map<number, FamilyMember & { parent: number }>();
  for (const pid of (await readdir('/proc')).map(Number).filter(Boolean)) {
    const state = await readIfRunning(`/proc/${pid}/stat`);
    if (!state) continue;
    // The program's name stands in brackets and may hold anything.
    const [, , parent = 0, ...rest] = state.slice(state.lastIndexOf(')')).split(' ').map(Number);
    const ticks = rest.slice(9, 13).reduce((sum, part) => sum + part);
    all.set(pid, { pid, parent, busyMs: ticks * tickMs });
  }
  const belongs = (pid: number | undefined): boolean =>
    pid !== undefined && (pid === root || belongs(all.get(pid)?.parent));
  return [...all.values()].filter(({ pid }) => belongs(pid));
}

export const readIfRunning = (path: string): Promise<string> => readFile(path, 'utf8').catch(() => '');

/** The application's own process. `npm start` only waits for it, through a shell. */
export async function startedBy(npm: number): Promise<number> {
  for (const { pid } of await familyOf(npm)) {
    const [, script] = (await readIfRunning(`/proc/${pid}/cmdline`)).split('\0');
    if (script?.endsWith('set-up-and-start.mjs')) return pid;
  }
  throw new Error('The application is not running');
}
