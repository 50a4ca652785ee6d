import { lstatSync, mkdirSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import type { Repository, TreeEntry } from 'es-git';
import { flushNow } from '../../common/files/writing/replace-file.ts';
import { type FileChange, swapFiles } from './files/file-swap.ts';
import { isSafePath } from './files/paths.ts';
import { moveIntoPlace, type StoredContent } from './files/working-files.ts';
import { signed } from './saving/locks.ts';

/** A path with what a commit holds there: a file, or a repository of its own; nothing when the path goes. */
export interface PlacedFile {
  path: string;
  stored?: TreeEntry;
}

const kindOfTreeMode = (mode: number): StoredContent['kind'] =>
  mode === 0o120000 ? 'link' : mode & 0o111 ? 'program' : 'file';

export function filesAt(repo: Repository, commit: string, paths: string[]): PlacedFile[] {
  const tree = repo.getCommit(commit).tree();
  return paths.map((path) => {
    const stored = tree.getPath(path);
    return { path, stored: stored && stored.type() !== 'Tree' ? stored : undefined };
  });
}

const isSubmodule = ({ stored }: PlacedFile) => stored?.type() === 'Commit';

/** No content for a submodule, whose files no commit of this repository holds. */
export function changeOf(repo: Repository, file: PlacedFile): FileChange {
  const { path, stored } = file;
  if (!stored || isSubmodule(file)) return { path };
  const content = () => ({
    kind: kindOfTreeMode(stored.filemode()),
    bytes: repo.getObject(stored.id()).peelToBlob().content(),
  });
  return { path, content };
}

/** Enters into the index what was put into the folder out of `commit`. */
export function stage(dir: string, repo: Repository, commit: string, files: PlacedFile[]): void {
  const index = repo.index();
  const present = files.filter(({ stored }) => stored);
  for (const { path, stored } of files) if (!stored) index.removePath(path);
  for (const file of present) if (!isSubmodule(file)) index.addPath(file.path);
  const isExact = ({ path, stored }: PlacedFile) => {
    const entry = index.getByPath(path);
    return entry?.id === stored?.id() && entry?.mode === stored?.filemode();
  };
  signed(repo, () => {
    index.write();
    for (const file of present) if (!isExact(file)) checkOutExactly(dir, repo, commit, file);
  });
}

/**
 * Where files have no modes, or a rule turns line ends, what git reads from the folder isn't what the commit holds, and
 * would be the next version's change. Only its own checkout enters such a file, or a submodule, as it is.
 */
function checkOutExactly(dir: string, repo: Repository, commit: string, file: PlacedFile): void {
  const [{ path }, from] = [file, repo.getObject(commit)];
  if (!isSafePath(path)) return;
  const options = { path, force: true, disablePathspecMatch: true };
  if (isSubmodule(file)) {
    repo.checkoutTree(from, options);
    return;
  }
  const targetDir = join(repo.path(), 'velmora-exact');
  mkdirSync(targetDir, { recursive: true });
  try {
    repo.checkoutTree(from, { ...options, targetDir });
    const exact = join(targetDir, path);
    if (lstatSync(exact).isFile()) flushNow(exact);
    moveIntoPlace(exact, dir, path);
  } finally {
    rmSync(targetDir, { recursive: true, force: true });
  }
}

/** As far as the index is concerned a try is enough: the next snapshot looks at the files themselves. */
export const bringBack = (
  dir: string,
  repo: Repository,
  commit: string,
  files: PlacedFile[],
): Promise<void> =>
  swapFiles(
    dir,
    files.map((file) => changeOf(repo, file)),
    () => {
      try {
        stage(dir, repo, commit, files);
      } catch (error) {
        console.warn(`[git] Files of ${dir} were brought back, but not entered into the index:`, error);
      }
    },
  );
