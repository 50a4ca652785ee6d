import type { DiffFile, FileMode, Repository } from 'es-git';
import { type FileChange, swapFiles } from './files/file-swap.ts';
import { ignoredPaths, keepIgnored } from './files/ignored.ts';
import { isInternalPath } from './files/paths.ts';
import { isWorkingFile, parentsOf, type StoredContent } from './files/working-files.ts';
import { headCommit, openRepo } from './repository.ts';
import { uncommittedFiles } from './saving/changes.ts';
import { awaitLocks, signed } from './saving/locks.ts';
import { saveAll, saveAllOrNothing } from './saving/snapshot.ts';

const kindOfMode: Partial<Record<FileMode, StoredContent['kind']>> = {
  Blob: 'file',
  BlobGroupWritable: 'file',
  BlobExecutable: 'program',
  Link: 'link',
};

export const kindOfTreeMode = (mode: number): StoredContent['kind'] =>
  mode === 0o120000 ? 'link' : mode & 0o111 ? 'program' : 'file';

const bytesOf = (repo: Repository, blob: string) => repo.getObject(blob).peelToBlob().content();

/** Nothing for a submodule, whose files no commit of this repository holds. */
export function storedContent(repo: Repository, file: DiffFile): FileChange['content'] {
  const [kind, blob] = [kindOfMode[file.mode()], file.id()];
  return kind && (() => ({ kind, bytes: bytesOf(repo, blob) }));
}

/** Gives one file the state it has in a commit; `present` says whether it is there at all. */
export async function restorePathFromCommit(
  dir: string,
  commit: string,
  path: string,
  present: boolean,
): Promise<void> {
  if (isInternalPath(path)) return;
  const repo = await openRepo(dir);
  const content = (): StoredContent => {
    const entry = repo.getCommit(commit).tree().getPath(path);
    if (!entry) throw new Error(`${path} is not part of version ${commit.slice(0, 7)}`);
    return { kind: kindOfTreeMode(entry.filemode()), bytes: bytesOf(repo, entry.id()) };
  };
  await swapFiles(dir, [present ? { path, content } : { path }], () => tryToStage(repo, path, present));
}

function tryToStage(repo: Repository, path: string, present: boolean): void {
  try {
    const index = repo.index();
    if (present) index.addPath(path);
    else index.removePath(path);
    signed(repo, () => index.write());
  } catch {
    // The next snapshot looks at the files themselves.
  }
}

/**
 * Brings back the files of a commit as a new commit on top; what was not saved yet is saved first. When it throws,
 * the files are as they were.
 */
export async function rollbackTo(
  dir: string,
  sha: string,
  { message = `rollback to ${sha.slice(0, 7)}`, only }: { message?: string; only?: string[] } = {},
): Promise<string> {
  (await openRepo(dir)).getCommit(sha);
  if ((await uncommittedFiles(dir)).length > 0) await saveAll(dir, 'external: saved before rollback');
  const repo = await openRepo(dir);
  await awaitLocks(repo);
  const ignored = ignoredPaths(repo);
  const changes = changesBackTo(dir, repo, sha).filter(({ path }) => only?.includes(path) ?? true);
  return swapFiles(dir, changes, async () => {
    keepIgnored(await openRepo(dir), ignored);
    return saveAllOrNothing(dir, message);
  });
}

/** The files equal HEAD by now, so only what differs between the two commits is touched. */
function changesBackTo(dir: string, repo: Repository, sha: string): FileChange[] {
  const diff = repo.diffTreeToTree(headCommit(repo)?.tree(), repo.getCommit(sha).tree(), {
    includeTypechange: true,
  });
  const deltas = [...diff.deltas()];
  const saved = new Set(
    deltas.filter((delta) => delta.status() !== 'Added').map((delta) => delta.oldFile().path()),
  );
  // There although HEAD lacks it: it is ignored by now, like secrets, and no version could bring it back.
  const isIgnoredFile = (path: string) => !saved.has(path) && isWorkingFile(dir, path);
  return deltas.flatMap((delta): FileChange[] => {
    const file = delta.status() === 'Deleted' ? undefined : delta.newFile();
    const path = (file ?? delta.oldFile()).path();
    if (!path || isInternalPath(path)) return [];
    if (!file) return [{ path }];
    const content = storedContent(repo, file);
    if (!content || [...parentsOf(path), path].some(isIgnoredFile)) return [];
    return [{ path, content }];
  });
}
