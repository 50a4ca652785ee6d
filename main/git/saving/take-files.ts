import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { holdsVariables } from '../../../common/files/names/variable-files.ts';
import { type FileChange, isHalfSwapped, swapFiles } from '../files/file-swap.ts';
import { ignoredPaths, keepIgnored } from '../files/ignored.ts';
import { isFileOrLink, isWorkingFile, parentsOf } from '../files/working-files.ts';
import { headCommit, openRepo } from '../repository.ts';
import { bringBack, filesAt, kindOfTreeMode } from '../restore.ts';
import { uncommittedFiles } from './changes.ts';
import { awaitLocks } from './locks.ts';
import { saveAll, saveAllOrNothing } from './snapshot.ts';
import { trackIgnored } from './track-ignored.ts';
import type { CopyOrigin } from './write-commit.ts';

/** A version of the project that was made elsewhere. */
export interface ArrivedFiles {
  files: readonly { path: string; content: Uint8Array }[];
  removed: readonly string[];
  /** What was ignored here before: it stays so, whatever the new `.gitignore` says. */
  ignored: string[];
  /** For the commit of what was changed here, and for that of the new files. */
  savedAs: string;
  message: string;
  origin?: CopyOrigin;
}

export const listIgnoredPaths = async (dir: string): Promise<string[]> => ignoredPaths(await openRepo(dir));

/**
 * Takes all of them in as one commit, or throws and leaves the files as they were. Only what a commit holds is
 * replaced or removed. What a run has done that was killed, `undoTaking` takes back. Answers the version that stood here.
 */
export async function takeFiles(dir: string, arrived: ArrivedFiles): Promise<string | undefined> {
  const { files, ignored, savedAs, message, origin } = arrived;
  const contents = new Map(files.map(({ path, content }) => [path, content]));
  const hasArrived = (path: string) => holds(dir, path, contents.get(path));
  keepIgnored(await openRepo(dir), ignored);
  const isOwnWork = (path: string) => isWorkingFile(dir, path) && !hasArrived(path);
  if ((await uncommittedFiles(dir)).some(isOwnWork)) await saveAll(dir, savedAs);

  const repo = await openRepo(dir);
  await awaitLocks(repo);
  const own = headCommit(repo);
  const head = own?.tree();
  // The other computer has them too, but keeps them to itself.
  const isSecret = (path: string) => holdsVariables(path) && repo.isPathIgnored(path);
  const removed = new Set(arrived.removed.filter((path) => head?.getPath(path) && !isSecret(path)));
  // Where names know no case, `a.ts` seems to be there until `A.ts` has gone.
  const leaving = new Set([...removed].map((path) => path.toLowerCase()));
  const stays = (path: string) => isFileOrLink(join(dir, path)) && !leaving.has(path.toLowerCase());
  const holdsIgnored = (folder: string) => ignored.some((path) => path.startsWith(`${folder}/`));

  const written = [...contents].flatMap(([path, bytes]): FileChange[] => {
    const saved = head?.getPath(path);
    if (parentsOf(path).some(stays) || (stays(path) && (!saved || hasArrived(path)))) return [];
    if (saved?.type() !== 'Blob' && holdsIgnored(path)) return [];
    const kind =
      saved?.type() === 'Blob' && kindOfTreeMode(saved.filemode()) === 'program' ? 'program' : 'file';
    return [{ path, content: () => ({ kind, bytes }) }];
  });
  await swapFiles(dir, [...[...removed].map((path) => ({ path })), ...written], async () => {
    keepIgnored(await openRepo(dir), ignored);
    await trackIgnored(dir, [...contents.keys()], hasArrived);
    await saveAllOrNothing(dir, message, origin);
  });
  return own?.id();
}

/** Takes back what has arrived of them so far. What the person has changed since stays. */
export async function undoTaking(
  dir: string,
  { files, removed, ignored }: Pick<ArrivedFiles, 'files' | 'removed' | 'ignored'>,
): Promise<void> {
  if (!isHalfSwapped(dir)) return;
  const repo = await openRepo(dir);
  keepIgnored(repo, ignored);
  const contents = new Map(files.map(({ path, content }) => [path, content]));
  const isOurs = (path: string) =>
    isWorkingFile(dir, path) ? holds(dir, path, contents.get(path)) : removed.includes(path);
  const paths = (await uncommittedFiles(dir)).filter(isOurs);
  const head = headCommit(repo)?.id();
  if (head && paths.length > 0) await bringBack(dir, repo, head, filesAt(repo, head, paths));
}

/** A link counts with what it leads to, as it does when it is uploaded. */
function holds(dir: string, path: string, content: Uint8Array | undefined): boolean {
  try {
    return content !== undefined && readFileSync(join(dir, path)).equals(content);
  } catch {
    return false;
  }
}
