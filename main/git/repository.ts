import { existsSync, renameSync } from 'node:fs';
import { join } from 'node:path';
import { type Commit, initRepository, openRepository, type Repository } from 'es-git';
import { flushNow } from '../../common/files/writing/replace-file.ts';
import { originRemote } from './branches/names.ts';
import { keepOwnFilesOut } from './files/exclude.ts';
import { mendBranch } from './saving/mend-branch.ts';

/** Writes every commit of ours; there is no such mailbox. */
export const gitAuthor = { name: 'velmora', email: 'velmora@localhost' };

export async function initRepo(dir: string): Promise<void> {
  const repo = await initRepository(dir, { initialHead: 'main' });
  // Files come back byte by byte, whatever this computer does to line ends elsewhere.
  repo.config().setBool('core.autocrlf', false);
  repo.config().setBool('core.safecrlf', false);
  keepOwnFilesOut(repo);
  for (const name of ['HEAD', 'config', '']) flushNow(join(repo.path(), name));
}

/** It has a repository, or is a project of ours that has lost it. */
export const shouldHaveVersions = (dir: string): boolean =>
  ['.git', '.velmora'].some((name) => existsSync(join(dir, name)));

/** Opens the repository of this very folder, never one around it, and mends what a power cut has done to it. */
export async function openRepo(dir: string): Promise<Repository> {
  const open = () => openRepository(dir, { noSearch: true });
  const repo = await open();
  repairBranch(repo);
  try {
    repo.index();
    return repo;
  } catch (error) {
    // It only repeats what the last commit and the files say, so it is made anew.
    const index = join(repo.path(), 'index');
    console.warn(`[git] ${index} is damaged and was set aside:`, error);
    renameSync(index, `${index}.damaged`);
    return open();
  }
}

/** Without this, a branch whose file was cut to nothing would look as if it had no commits at all. */
function repairBranch(repo: Repository): void {
  const branch = branchOf(repo);
  if (!repo.findReference(branch) && existsSync(join(repo.path(), branch))) mendBranch(repo, branch);
}

/** The full name of the branch that is checked out; HEAD itself when there is none. */
export const branchOf = (repo: Repository): string => repo.findReference('HEAD')?.symbolicTarget() ?? 'HEAD';

/** The newest commit; `undefined` before the first one. */
export function headCommit(repo: Repository): Commit | undefined {
  const head = repo.findReference(branchOf(repo))?.target();
  return head ? repo.getCommit(head) : undefined;
}

export const originUrl = (dir: string): Promise<string | null> =>
  openRepo(dir)
    .then((repo) => repo.findRemote(originRemote)?.url() ?? null)
    .catch(() => null);

export async function headOid(dir: string): Promise<string | null> {
  try {
    return headCommit(await openRepo(dir))?.id() ?? null;
  } catch {
    return null;
  }
}
