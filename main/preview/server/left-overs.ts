import { join } from 'node:path';
import { ownTemporaryFolder } from '../../../common/files/own-temporary-folder.ts';
import { StoredFile } from '../../../common/files/writing/stored-file.ts';
import { killGroup, runProgram } from '../../../common/processes/run-program.ts';
import { forgetPorts } from './door/behind-door.ts';

/** By project folder: the servers of a preview, and the application that started them. */
export type PreviewRegistry = Record<string, PreviewEntry>;
export interface PreviewEntry {
  owner: number;
  pids: number[];
  /** When all of these processes were alive, in milliseconds. */
  at: number;
}

export interface LiveProcess {
  pid: number;
  parent: number;
  /** The process at the head of its group; on Windows itself. */
  group: number;
  startedAt: number;
}

/** Start times are told in whole seconds. */
const roundingMs = 1500;

/**
 * Parts the entries whose application is gone from those that stay. A process id may belong to another program
 * by now: that one began only after the entry was written.
 */
export function findLeftOvers(
  registry: PreviewRegistry,
  live: readonly LiveProcess[],
): { groups: number[]; kept: PreviewRegistry } {
  const groups: number[] = [];
  const kept: PreviewRegistry = {};
  for (const [folder, entry] of Object.entries(registry)) {
    const known = live.filter(({ startedAt }) => startedAt <= entry.at + roundingMs);
    if (known.some(({ pid }) => pid === entry.owner)) kept[folder] = entry;
    else groups.push(...entry.pids.filter((id) => known.some(({ group }) => group === id)));
  }
  return { groups, kept };
}

const isEntry = (value: unknown): value is PreviewEntry => {
  const { owner, pids, at } = (value ?? {}) as Partial<PreviewEntry>;
  return (
    Number.isInteger(owner) && Number.isFinite(at) && Array.isArray(pids) && pids.every((pid) => pid > 1)
  );
};

/** Whoever can write this file can have any process of this user killed. */
const registryPath = () =>
  process.env.TOVA_PREVIEW_REGISTRY || join(ownTemporaryFolder('tova'), 'tova-previews.json');

const registryFile = () =>
  new StoredFile<PreviewRegistry>(registryPath(), {
    empty: () => ({}),
    parse: (value) => Object.fromEntries(Object.entries(value ?? {}).filter(([, entry]) => isEntry(entry))),
    compact: true,
  });
let file: StoredFile<PreviewRegistry> | undefined;

/** The registry only helps to tidy up after a crash: no preview fails because of it. */
async function changeRegistry(
  change: (registry: PreviewRegistry) => PreviewRegistry | Promise<PreviewRegistry>,
): Promise<void> {
  try {
    file ??= registryFile();
    await file.change(change);
  } catch (error) {
    console.warn('[preview] The list of running previews could not be kept:', error);
  }
}

export const recordPreviewPids = (folder: string, pids: number[]): Promise<void> =>
  changeRegistry((registry) => ({ ...registry, [folder]: { owner: process.pid, pids, at: Date.now() } }));

/**
 * Adds what the recorded programs have started by now: `pnpm` gives each script a process group of its own, and on
 * Windows nobody can say any more whose they were once those programs are gone.
 */
export const recordPreviewScripts = (folder: string): Promise<void> =>
  changeRegistry(async (registry) => {
    const entry = registry[folder];
    if (!entry) return registry;
    const pids = groupsBelow(entry.pids, await listProcesses());
    return { ...registry, [folder]: { ...entry, pids, at: Date.now() } };
  });

function groupsBelow(heads: readonly number[], live: readonly LiveProcess[]): number[] {
  const tree = new Set(live.filter(({ pid }) => heads.includes(pid)));
  // Goes on to those that are added meanwhile. On Windows the id of a parent that is gone may be another's by now.
  for (const above of tree)
    for (const one of live) if (one.parent === above.pid && one.startedAt >= above.startedAt) tree.add(one);
  return [...new Set([...heads, ...[...tree].map(({ group }) => group)])];
}

/** Ends what is left of a project's servers: a launcher that was killed alone leaves those it has started. */
export const endPreviewPids = (folder: string): Promise<void> =>
  changeRegistry(async (registry) => {
    const { [folder]: entry, ...others } = registry;
    if (entry?.owner !== process.pid) return registry;
    // There `taskkill` has ended them all, and to ask takes a second.
    if (process.platform !== 'win32') {
      const { groups } = findLeftOvers({ [folder]: { ...entry, owner: 0 } }, await listProcesses());
      for (const group of groups) killGroup(group, 'SIGKILL');
    }
    return others;
  });

export const forgetPreviewPids = (folder: string): Promise<void> =>
  changeRegistry((registry) => {
    const { [folder]: entry, ...others } = registry;
    return entry?.owner === process.pid ? others : registry;
  });

/** Ends the servers that a crashed run of the application has left behind. Answers how many. */
export async function killOrphanPreviews(): Promise<number> {
  let killed = 0;
  await changeRegistry(async (registry) => {
    if (Object.values(registry).every(isOurs)) return registry;
    const { groups, kept } = findLeftOvers(registry, await listProcesses());
    for (const group of groups) killGroup(group, 'SIGKILL');
    await Promise.all(Object.keys(registry).map((folder) => kept[folder] ?? forgetPorts(folder)));
    killed = groups.length;
    return kept;
  });
  return killed;
}

/** An earlier run may have had the same process id. */
const isOurs = ({ owner, at }: PreviewEntry) =>
  owner === process.pid && at >= Date.now() - process.uptime() * 1000;

async function listProcesses(): Promise<LiveProcess[]> {
  const [program, args] = process.platform === 'win32' ? windowsList : unixList;
  const env = { ...process.env, LC_ALL: 'C' };
  const { output } = await runProgram(program, args, { env, keep: Number.POSITIVE_INFINITY });
  return output.split('\n').flatMap((line) => {
    const [, pid, parent, group, started = ''] = /^\s*(\d+)\s+(\d+)\s+(\d+)\s+(.+)$/.exec(line) ?? [];
    const startedAt = Date.parse(started);
    if (Number.isNaN(startedAt)) return [];
    return [{ pid: Number(pid), parent: Number(parent), group: Number(group), startedAt }];
  });
}

const unixList = ['ps', ['-A', '-o', 'pid=,ppid=,pgid=,lstart=']] as const;
/** Processes of the system don't tell when they began. */
const windowsList = [
  'powershell.exe',
  [
    '-NoProfile',
    '-Command',
    'Get-CimInstance Win32_Process | Where-Object CreationDate | ForEach-Object { "$($_.ProcessId) $($_.ParentProcessId) $($_.ProcessId) $($_.CreationDate.ToString(\'s\'))" }',
  ],
] as const;
