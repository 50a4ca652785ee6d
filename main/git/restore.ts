import { appendFileSync, mkdirSync } from 'node:fs';
import { join } from 'node:path';
import type { FileMode, Repository } from 'es-git';
import { messageOf } from '../operations/errors.ts';
import { pathOf, uncommittedFiles } from './changes.ts';
import { isInternalPath } from './paths.ts';
import { headCommit, openRepo } from './repository.ts';
import { commitAll, commitFiles } from './snapshot.ts';
import { isFileOrLink, removeWorkingFile, type StoredContent, writeWorkingFile } from './working-files.ts';

const kindOfMode: Partial<Record<FileMode, StoredContent['kind']>> = {
  Blob: 'file',
  BlobGroupWritable: 'file',
  BlobExecutable: 'program',
  Link: 'link',
};

const kindOfTreeMode = (mode: number): StoredContent['kind'] =>
  mode === 0o120000 ? 'link' : mode & 0o111 ? 'program' : 'file';

const bytesOf = (repo: Repository, blob: string) => repo.getObject(blob).peelToBlob().content();

/** Gives one file the state it has in a commit; `present` says whether it is there at all. */
export async function restorePathFromCommit(
  dir: string,
  commit: string,
  path: string,
  present: boolean,
): Promise<void> {
  if (isInternalPath(path)) return;
  const repo = await openRepo(dir);
  if (present) {
    const entry = repo.getCommit(commit).tree().getPath(path);
    if (!entry) throw new Error(`${path} is not part of version ${commit.slice(0, 7)}`);
    writeWorkingFile(dir, path, { kind: kindOfTreeMode(entry.filemode()), bytes: bytesOf(repo, entry.id()) });
  } else removeWorkingFile(dir, path);
  try {
    const index = repo.index();
    if (present) index.addPath(path);
    else index.removePath(path);
    index.write();
  } catch {
    // The next snapshot looks at the files themselves.
  }
}

/** Brings back the files of a commit as a new commit on top; what was not saved yet is saved first. */
export async function rollbackTo(dir: string, sha: string): Promise<string | null> {
  (await openRepo(dir)).getCommit(sha);
  if ((await uncommittedFiles(dir)).length > 0) await saveBeforeRollback(dir);
  const repo = await openRepo(dir);
  const ignored = ignoredPaths(repo);
  writeCommit(dir, repo, sha);
  keepIgnored(await openRepo(dir), ignored);
  return commitAll(dir, `rollback to ${sha.slice(0, 7)}`);
}

async function saveBeforeRollback(dir: string): Promise<void> {
  try {
    const { missed } = await commitFiles(dir, 'external: saved before rollback');
    if (missed[0]) throw missed[0].error;
  } catch (error) {
    throw new Error(`The latest changes could not be saved, so nothing was rolled back: ${messageOf(error)}`);
  }
}

/** The files equal HEAD by now, so only what differs between the two commits is touched. */
function writeCommit(dir: string, repo: Repository, sha: string): void {
  const diff = repo.diffTreeToTree(headCommit(repo)?.tree(), repo.getCommit(sha).tree(), {
    includeTypechange: true,
  });
  const files = [...diff.deltas()].map((delta) => {
    const file = delta.status() === 'Deleted' ? undefined : delta.newFile();
    const kind = file && kindOfMode[file.mode()];
    return { path: (file ?? delta.oldFile()).path() ?? '', kind, file, isNew: delta.status() === 'Added' };
  });
  const ours = files.filter(({ path }) => path && !isInternalPath(path));
  // First, so that a folder can take the place of a file.
  for (const { path, file } of ours) if (!file) removeWorkingFile(dir, path);
  for (const { path, kind, file, isNew } of ours) {
    // There although HEAD lacks it: it is ignored by now, like secrets, and no version could bring it back.
    if (!file || !kind || (isNew && isFileOrLink(join(dir, path)))) continue;
    writeWorkingFile(dir, path, { kind, bytes: bytesOf(repo, file.id()) });
  }
}

function ignoredPaths(repo: Repository): string[] {
  const ignored = [...repo.statuses().iter()].filter((entry) => entry.status().ignored);
  return ignored.map(pathOf).filter((path) => path !== undefined);
}

/** An older `.gitignore` may not know of today's secrets and dependencies: they must not become part of the product. */
function keepIgnored(repo: Repository, paths: string[]): void {
  const exposed = paths.filter((path) => !isInternalPath(path) && !repo.isPathIgnored(path));
  if (exposed.length === 0) return;
  const lines = exposed.map((path) => `/${path.replace(/[\\*?[\]]|\s$/g, '\\$&')}\n`);
  const info = join(repo.path(), 'info');
  mkdirSync(info, { recursive: true });
  appendFileSync(join(info, 'exclude'), `\n${lines.join('')}`);
}
