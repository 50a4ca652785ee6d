import { appendFileSync, lstatSync, readFileSync, rmSync } from 'node:fs';
import { basename, join } from 'node:path';
import type { Index, Repository } from 'es-git';
import { ownVariableFile } from '../../../common/files/names/variable-files.ts';
import { flushFiles } from '../../../common/files/writing/flush-files.ts';
import { errorCode } from '../../../common/files/writing/replace-file.ts';
import { cutText } from '../../../shared/text/cut-text.ts';
import { messageOf } from '../../operations/errors.ts';
import { filesOf } from '../branches/write-tree.ts';
import { keepOwnFilesOut } from '../files/exclude.ts';
import { defaultIgnoreLines } from '../files/paths.ts';
import { isFileOrLink } from '../files/working-files.ts';
import { absorbPulledFiles } from '../pull-marker.ts';
import { headCommit, openRepo } from '../repository.ts';
import { type Difference, differences } from './changes.ts';
import { awaitLocks, signed } from './locks.ts';
import { smallContent, storeTogether } from './store-together.ts';
import { trackIgnored } from './track-ignored.ts';
import { writeCommit } from './write-commit.ts';

/** What has to follow this text of a `.gitignore` so that it holds these lines. */
export function missingIgnoreLines(text: string, lines: readonly string[] = defaultIgnoreLines): string {
  const present = new Set(text.split('\n').map((line) => line.trim()));
  const missing = lines.filter((line) => !present.has(line));
  if (missing.length === 0) return '';
  const lineEnd = text === '' || text.endsWith('\n') ? '' : '\n';
  return `${lineEnd}${missing.join('\n')}\n`;
}

export function ensureGitignore(dir: string, lines?: readonly string[]): void {
  const path = join(dir, '.gitignore');
  // Git reads none that is a link, and a foreign repository's could lead to any file of the person's.
  if (lstatSync(path, { throwIfNoEntry: false })?.isSymbolicLink()) rmSync(path);
  const missing = missingIgnoreLines(readIfThere(path), lines);
  if (missing) appendFileSync(path, missing);
}

function readIfThere(path: string): string {
  try {
    return readFileSync(path, 'utf8');
  } catch (error) {
    if (errorCode(error) === 'ENOENT') return '';
    throw error;
  }
}

/**
 * The new commit, or HEAD when nothing has changed. Throws unless every file is saved; one that can't be taken in
 * doesn't keep the others from it.
 */
export async function saveAll(dir: string, message: string): Promise<string> {
  // Half a pull or rollback must not become a version.
  await absorbPulledFiles(dir);
  const repo = await openToWrite(dir);
  const [missed] = await stageAll(dir, repo);
  const sha = commitIndex(repo, message);
  if (missed) throw missed;
  return sha;
}

async function openToWrite(dir: string): Promise<Repository> {
  ensureGitignore(dir);
  const repo = await openRepo(dir);
  await awaitLocks(repo);
  keepOwnFilesOut(repo);
  const head = headCommit(repo);
  // A lost index is made anew from the files, but says no more that these belong to the product.
  if (head && repo.index().isEmpty())
    await trackIgnored(
      dir,
      filesOf(repo, head.tree()).map(({ path }) => path.toString()),
    );
  return repo;
}

/** Commits what the index holds on top of HEAD, and answers HEAD when that would change nothing. */
function commitIndex(repo: Repository, message: string) {
  const index = repo.index();
  const head = headCommit(repo);
  const tree = repo.getTree(index.writeTree());
  return signed(repo, () => {
    index.write();
    if (head?.treeId() === tree.id()) return head.id();
    const parents = head ? [head.id()] : [];
    return writeCommit(repo, tree, cutText(message, 200), { parents, moveHead: true });
  });
}

/** Answers an error for each file that could not be taken in. */
async function stageAll(dir: string, repo: Repository): Promise<Error[]> {
  const changed = differences(dir, repo);
  const paths = changed.map(({ path }) => path);
  // What somebody has just written would be empty after a power cut, and pass for the person's next change.
  const [, missed] = await Promise.all([flushFiles(dir, paths), stage(dir, repo, changed)]);
  return missed;
}

async function stage(dir: string, repo: Repository, changed: Difference[]): Promise<Error[]> {
  const index = repo.index();
  index.removeAll(['.velmora', '*.tsbuildinfo']);
  const named = changed.filter(({ garbled }) => !garbled);
  storeTogether(repo, named, ({ path }) => smallContent(join(dir, path)));
  const missed: Error[] = [];
  for (const { path, staged } of named) {
    // Somebody has taken it out of the versions, as one does with secrets that came in by mistake.
    if (staged && !index.getByPath(path) && repo.isPathIgnored(path)) continue;
    const isThere = () => isFileOrLink(join(dir, path));
    // Tova writes keys there, so one that a repository has brought along leaves the versions once it changes.
    const holdsKeys = basename(path) === ownVariableFile && repo.isPathIgnored(path);
    try {
      if (isThere() && !holdsKeys) index.addPath(path);
      else index.removePath(path);
    } catch (error) {
      // Tools delete their temporary files at any moment.
      if (isThere()) missed.push(new Error(`${path}: ${messageOf(error)}`));
    }
  }
  const garbled = changed.filter(({ garbled }) => garbled).map(({ path }) => path);
  return garbled.length > 0 ? [...missed, ...stageGarbled(index, garbled)] : missed;
}

/** These files can't be named, so git looks for them itself among those with bytes beyond ASCII in their path. */
function stageGarbled(index: Index, paths: string[]): Error[] {
  const [take, skip] = [0, 1];
  const wanted = new Set(paths);
  try {
    index.addAll(['*[!\x01-\x7f]*'], { onMatch: ({ path }) => (wanted.has(path) ? take : skip) });
    return [];
  } catch (error) {
    return [new Error(`${paths[0]}: ${messageOf(error)}`)];
  }
}
