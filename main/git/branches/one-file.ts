import { isWorkingFile, removeWorkingFile } from '../files/working-files.ts';
import { headCommit, openRepo } from '../repository.ts';
import { awaitLocks, signed } from '../saving/locks.ts';
import { writeCommit } from '../saving/write-commit.ts';
import { tipOf } from './history.ts';
import { mainBranch } from './names.ts';
import { filesOf, storeObject, type TreeFile, writeTree } from './write-tree.ts';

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

/** Makes a commit with a file of ours on top of `main`, where no branch stands yet. */
export async function commitBeside(
  dir: string,
  path: string,
  text: string,
  message: string,
): Promise<string> {
  const repo = await openRepo(dir);
  const tip = tipOf(repo, mainBranch);
  const isInTheWay = (file: TreeFile) => `${path}/`.startsWith(`${file.path}/`);
  const others = filesOf(repo, repo.getCommit(tip).tree()).filter((file) => !isInTheWay(file));
  const id = storeObject(repo, 'blob', Buffer.from(text));
  const tree = writeTree(repo, [...others, { path: Buffer.from(path), mode: 0o100644, id }]);
  return writeCommit(repo, tree, message, { parents: [tip] });
}
