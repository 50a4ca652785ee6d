import { swapFiles } from '../files/file-swap.ts';
import { isWorkingFile, removeWorkingFile } from '../files/working-files.ts';
import { branchOf, headCommit, openRepo } from '../repository.ts';
import { awaitLocks, signed } from '../saving/locks.ts';
import { saveAllOrNothing } from '../saving/snapshot.ts';
import { writeCommit } from '../saving/write-commit.ts';
import { checkOut } from './check-out.ts';
import { parentsOf } from './history.ts';
import { filesOf, writeTree } from './write-tree.ts';

/** Deletes one file and commits that alone: the others may be half written. Answers whether a commit was made. */
export async function commitRemoval(dir: string, path: string, message: string): Promise<boolean> {
  const repo = await openRepo(dir);
  await awaitLocks(repo);
  if (isWorkingFile(dir, path)) removeWorkingFile(dir, path);
  const head = headCommit(repo);
  if (!head?.tree().getPath(path)) return false;
  const others = filesOf(repo, head.tree()).filter((file) => file.path.toString() !== path);
  const tree = writeTree(repo, others);
  const index = repo.index();
  index.removePath(path);
  signed(repo, () => {
    index.write();
    writeCommit(repo, tree, message, { parents: [head.id()], moveHead: true });
  });
  return true;
}

/** Goes back to before `commit`, unless anything has been saved since. Answers whether it did. */
export async function takeBack(dir: string, commit: string): Promise<boolean> {
  const repo = await openRepo(dir);
  const [parent, ...others] = parentsOf(repo, commit);
  if (headCommit(repo)?.id() !== commit || !parent || others.length > 0) return false;
  await checkOut(dir, branchOf(repo), parent);
  return true;
}

/** Writes a file of ours, never through a link that a foreign repository has laid, and saves it. */
export function commitText(dir: string, path: string, text: string, message: string): Promise<string> {
  const content = () => ({ kind: 'file' as const, bytes: Buffer.from(text) });
  return swapFiles(dir, [{ path, content }], () => saveAllOrNothing(dir, message));
}
