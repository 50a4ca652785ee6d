import {
  accessSync,
  constants,
  cpSync,
  existsSync,
  lstatSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  renameSync,
  writeFileSync,
} from 'node:fs';
import { basename, join } from 'node:path';
import type { Repository, Tree } from 'es-git';
import { isDiskNearlyFull } from '../../../common/files/disk-full.ts';
import { messageOf } from '../../operations/errors.ts';
import { headCommit, initRepo, openRepo, shouldHaveVersions } from '../repository.ts';
import { textsAtHead } from './changes.ts';
import { isFreshLock } from './locks.ts';
import { ensureGitignore, saveAll } from './snapshot.ts';

export interface Renewal {
  /** The first version of the new repository. */
  sha: string;
  /** Where the destroyed one lies now. */
  keptAt: string;
}

/** Where the project's own list is lost: keys, dependencies and built files must not enter a version. */
const neverSaved = ['node_modules/', '.env', '.env.*', '!.env.example', '.next/', '.expo/'];
const saysLost =
  /object not found|(parse|inflate) loose object|hash mismatch|names no commit|ENOENT.*\.git.logs/;

const stateOf = (path: string) => lstatSync(path, { throwIfNoEntry: false });

/**
 * Clears away what would keep every later version from being saved, and deletes nothing. Answers whether saving is
 * worth another try, or the renewal when the earlier versions were beyond repair.
 */
export async function mendVersions(dir: string): Promise<Renewal | boolean> {
  if (!shouldHaveVersions(dir) || (await isDiskNearlyFull(dir))) return false;
  const git = join(dir, '.git');
  if (!stateOf(git)) {
    await beginAnew(dir);
    return true;
  }
  if (!canBeJudged(git)) return false;
  const mended = [restoreHead(git), await restoreGitignore(dir)].includes(true);
  if (!(await isDestroyed(dir))) return mended;
  const keptAt = setAside(dir, git);
  return { sha: await beginAnew(dir, keptAt), keptAt };
}

/** To git, what is closed, at work or on another disk looks just like what is lost. */
function canBeJudged(git: string): boolean {
  if (!stateOf(git)?.isDirectory() || existsSync(join(git, 'objects', 'info', 'alternates'))) return false;
  try {
    for (const entry of readdirSync(git, { recursive: true, withFileTypes: true })) {
      const path = join(entry.parentPath, entry.name);
      accessSync(path, constants.R_OK);
      if (entry.name.endsWith('.lock') && isFreshLock(path)) return false;
    }
    return true;
  } catch {
    return false;
  }
}

/** With a single branch there is no doubt what a lost HEAD said. */
function restoreHead(git: string): boolean {
  const heads = join(git, 'refs', 'heads');
  if (existsSync(join(git, 'HEAD')) || !existsSync(heads)) return false;
  const [only, ...others] = readdirSync(heads, { withFileTypes: true });
  if (!only?.isFile() || others.length > 0) return false;
  writeFileSync(join(git, 'HEAD'), `ref: refs/heads/${only.name}\n`);
  return true;
}

/** A folder of that name gives way to the last list that was saved. */
async function restoreGitignore(dir: string): Promise<boolean> {
  const path = join(dir, '.gitignore');
  if (!stateOf(path)?.isDirectory()) return false;
  const [saved] = await textsAtHead(dir, ['.gitignore']);
  setAside(dir, path);
  writeFileSync(path, saved || `${neverSaved.join('\n')}\n`);
  return true;
}

async function isDestroyed(dir: string): Promise<boolean> {
  if (['HEAD', 'objects', 'refs'].some((name) => !stateOf(join(dir, '.git', name)))) return true;
  try {
    const repo = await openRepo(dir);
    const tree = headCommit(repo)?.tree();
    if (tree) readWhole(repo, tree);
    return false;
  } catch (error) {
    return saysLost.test(messageOf(error));
  }
}

function readWhole(repo: Repository, tree: Tree): void {
  for (const entry of tree.iter()) {
    if (entry.type() === 'Tree') readWhole(repo, repo.getTree(entry.id()));
    else if (entry.type() === 'Blob') repo.getObject(entry.id());
  }
}

function setAside(dir: string, path: string): string {
  mkdirSync(join(dir, '.velmora'), { recursive: true });
  const keptAt = join(mkdtempSync(join(dir, '.velmora', 'damaged-')), basename(path).slice(1));
  renameSync(path, keptAt);
  console.warn(`[git] ${path} kept versions from being saved and lies in ${keptAt} now`);
  return keptAt;
}

async function beginAnew(dir: string, former?: string): Promise<string> {
  await restoreGitignore(dir);
  if (!existsSync(join(dir, '.gitignore'))) ensureGitignore(dir, neverSaved);
  await initRepo(dir);
  // A rollback notes there which secrets the older `.gitignore` doesn't know of.
  const excluded = former && join(former, 'info', 'exclude');
  if (excluded && existsSync(excluded)) cpSync(excluded, join(dir, '.git', 'info', 'exclude'));
  return saveAll(dir, 'tova: begin the versions anew');
}
