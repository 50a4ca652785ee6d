import { rm, stat } from 'node:fs/promises';
import { type WalkOptions, walkDir } from '../walk-files.ts';

/** What `replaceFile` writes beside a file. Only a process that is killed leaves it there. */
export const isUnfinishedWrite = (path: string): boolean => /\.[0-9a-f]{8}\.tmp$/.test(path);

const startedAt = Date.now() - process.uptime() * 1000;
const neverOurs = new Set(['node_modules', '.git', '.next', '.expo']);

/** Removes those of earlier runs. */
export async function removeUnfinishedWrites(
  folder: string,
  { ignoreDirs = neverOurs, ...options }: WalkOptions = {},
): Promise<void> {
  for await (const { abs, name } of walkDir(folder, { ...options, ignoreDirs })) {
    if (!isUnfinishedWrite(name)) continue;
    const state = await stat(abs).catch(() => undefined);
    if (state && state.mtimeMs < startedAt) await rm(abs, { force: true });
  }
}
