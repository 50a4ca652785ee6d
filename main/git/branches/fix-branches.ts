import { isFixBranch } from '../../../shared/fix-branch.ts';
import { commitParentFiles } from '../compare.ts';
import { branchOf, headCommit, openRepo } from '../repository.ts';
import { uncommittedFiles } from '../saving/changes.ts';
import { awaitLocks, signed } from '../saving/locks.ts';
import { saveAll } from '../saving/snapshot.ts';
import { moveBranch, pointHead } from '../saving/write-commit.ts';
import { checkOut } from './check-out.ts';
import { contains, oidOf, tipOf } from './history.ts';
import { localRef, mainBranch } from './names.ts';
import { rollbackTo } from './roll-back.ts';
import { takeOutFix } from './take-out-fix.ts';

/** Checks out a new branch of that name, or of the next free one, which it answers. */
export async function createFixBranch(dir: string, name: string): Promise<string> {
  const sha = await saveAll(dir, 'save before fix');
  const repo = await openRepo(dir);
  let free = name;
  for (let n = 2; repo.findBranch(free, 'Local'); n++) free = `${name}-${n}`;
  await awaitLocks(repo);
  signed(repo, () => {
    moveBranch(repo, localRef(free), sha);
    pointHead(repo, localRef(free));
  });
  return free;
}

/** null when none is checked out, or it can't be read. */
export async function currentBranch(dir: string): Promise<string | null> {
  const ref = await openRepo(dir).then(branchOf, () => '');
  return /^refs\/heads\/(.+)/.exec(ref)?.[1] ?? null;
}

export async function listFixBranches(dir: string): Promise<string[]> {
  const branches = await openRepo(dir).then(
    (repo) => [...repo.branches({ type: 'Local' })],
    () => [],
  );
  return branches
    .map(({ name }) => name)
    .filter(isFixBranch)
    .sort();
}

export async function isUnmerged(dir: string, branch: string): Promise<boolean> {
  const repo = await openRepo(dir);
  const main = oidOf(repo, localRef(mainBranch));
  return !main || !contains(repo, main, tipOf(repo, branch));
}

export const checkoutMain = (dir: string): Promise<void> => switchBranch(dir, mainBranch);

/** What is unsaved stays with the branch that is left. */
async function switchBranch(dir: string, branch: string): Promise<void> {
  if ((await currentBranch(dir)) === branch) return;
  const tip = tipOf(await openRepo(dir), branch);
  await saveLeftOvers(dir);
  await checkOut(dir, localRef(branch), tip);
}

async function saveLeftOvers(dir: string): Promise<void> {
  if ((await uncommittedFiles(dir)).length > 0) await saveAll(dir, 'save before leaving the branch');
}

export async function deleteFixBranch(dir: string, branch: string): Promise<void> {
  if (!isFixBranch(branch)) throw new Error('只能删除澄舟的修改分支');
  if (!(await listFixBranches(dir)).includes(branch)) return;
  const { below, above } = await neighboursOf(dir, branch);
  if ((await currentBranch(dir)) === branch) await switchBranch(dir, below);
  if (above.length > 0) {
    await saveLeftOvers(dir);
    await takeOutFix(dir, { fix: branch, below, above });
  }
  const repo = await openRepo(dir);
  await awaitLocks(repo);
  signed(repo, () => repo.findBranch(branch, 'Local')?.delete());
}

/** Goes back from a fix that has changed nothing, and leaves no trace of it. Answers whether it was one. */
export async function dropEmptyFix(dir: string, branch: string): Promise<boolean> {
  const { below } = await neighboursOf(dir, branch);
  const repo = await openRepo(dir);
  const isEmpty = contains(repo, tipOf(repo, below), tipOf(repo, branch));
  if (!isEmpty || (await uncommittedFiles(dir)).length > 0) return false;
  await deleteFixBranch(dir, branch);
  return true;
}

/** Where fixes stay in place, each is begun on the one before: that one, else `main`, and those after it. */
async function neighboursOf(dir: string, branch: string): Promise<{ below: string; above: string[] }> {
  const repo = await openRepo(dir);
  const holds = (upper: string, lower: string) => contains(repo, tipOf(repo, upper), tipOf(repo, lower));
  const others = (await listFixBranches(dir)).filter((name) => name !== branch);
  let below: string = mainBranch;
  for (const name of others) if (holds(branch, name) && !holds(below, name)) below = name;
  const isOnMain = holds(mainBranch, branch);
  const above = others.filter((name) => !isOnMain && holds(name, branch) && !holds(branch, name));
  return { below, above: above.sort((a, b) => (holds(b, a) ? -1 : 1)) };
}

/** Undoes `sha` with a commit on top; null unless it is the newest and has a parent. */
export async function revertLastCommit(dir: string, sha: string, message: string) {
  const last = headCommit(await openRepo(dir))?.id() === sha ? await commitParentFiles(dir, sha) : null;
  return (
    last && { files: last.files, sha: await rollbackTo(dir, last.parent, { message, only: last.files }) }
  );
}
