import { existsSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Repository } from 'es-git';
import { isRunning } from '../../../common/processes/is-running.ts';
import { pollUntil } from '../../../common/waiting/poll-until.ts';
import { branchOf } from '../repository.ts';

/** Git holds its locks for moments. One that old was left behind by a crash, whoever's it was. */
const staleLockMs = 60_000;
/** How soon after signing we have taken our last lock, even on a slow disk. */
const signedForMs = 10_000;

/** Git's locks don't say whose they are, so this file holds our process id while we take them. */
const signatureOf = (repo: Repository) => join(repo.path(), 'velmora-writer');
const changedAt = (path: string) => statSync(path, { throwIfNoEntry: false })?.mtimeMs;

export const isFreshLock = (lock: string): boolean => Date.now() - (changedAt(lock) ?? 0) <= staleLockMs;

/** For everything that writes the index or moves a branch. */
export function signed<T>(repo: Repository, write: () => T): T {
  try {
    writeFileSync(signatureOf(repo), String(process.pid));
    return write();
  } finally {
    rmSync(signatureOf(repo), { force: true });
  }
}

/** Clears away the locks of the dead, and waits while another program writes; throws when that takes too long. */
export async function awaitLocks(repo: Repository): Promise<void> {
  const signedAt = signedByTheDeadAt(repo);
  const isLeftOver = (lockedAt: number) =>
    Date.now() - lockedAt > staleLockMs ||
    (signedAt !== undefined && lockedAt >= signedAt && lockedAt - signedAt < signedForMs);
  // What looks like another program's work on any branch would keep damaged versions from being mended.
  for (const lock of branchLocks(repo)) if (isLeftOver(changedAt(lock) ?? 0)) rmSync(lock, { force: true });
  for (const name of new Set(['index', 'HEAD', branchOf(repo)])) {
    const lock = join(repo.path(), `${name}.lock`);
    const isFree = () => {
      const lockedAt = changedAt(lock);
      if (lockedAt !== undefined && isLeftOver(lockedAt)) rmSync(lock, { force: true });
      return existsSync(lock) ? undefined : true;
    };
    if (!(await pollUntil(isFree, { everyMs: 50, timeoutMs: 2_000 })))
      throw new Error(`Another program holds ${lock}`);
  }
}

function branchLocks(repo: Repository): string[] {
  const branches = join(repo.path(), 'refs', 'heads');
  const names = existsSync(branches) ? readdirSync(branches, { recursive: true, encoding: 'utf8' }) : [];
  return names.filter((name) => name.endsWith('.lock')).map((name) => join(branches, name));
}

function signedByTheDeadAt(repo: Repository): number | undefined {
  const signedAt = changedAt(signatureOf(repo));
  if (signedAt === undefined) return undefined;
  const pid = Number(readFileSync(signatureOf(repo), 'utf8'));
  // Our own id is that of a thread that was ended: nothing else runs while one of ours writes.
  return pid > 0 && pid !== process.pid && isRunning(pid) ? undefined : signedAt;
}
