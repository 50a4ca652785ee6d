import { lstatSync, readFileSync, realpathSync } from 'node:fs';
import { readFile, realpath } from 'node:fs/promises';
import { dirname, join, relative, sep } from 'node:path';
import { setImmediate as breathe } from 'node:timers/promises';
import { isBelow } from '../../../common/files/path-inside.ts';
import type { Git } from '../../git/git.ts';
import { isIgnoredBy, readIgnoreLines } from './ignore-lines.ts';
import { holdsVariables, isNeverUploaded } from './never-uploaded.ts';
import { isSourceLike } from './size/file-kinds.ts';
import { largestScanned } from './size/references.ts';
import type { ArchiveEntry } from './tar-gz.ts';
import { type PackageMap, workspaceClosure } from './workspace-closure.ts';

export type FileLister = Pick<Git, 'listWorkdirFiles'>;

export interface ProjectFile extends ArchiveEntry {
  /** The size of a file whose content was left where it is: the project is too large to be sent. */
  unread?: number;
}

export const sizeOf = ({ unread, content }: ProjectFile): number => unread ?? content.length;

// A small file is read at once, five times faster than through another thread; other work gets its turn between.
const smallFileBytes = 256 * 1024;
const sliceMs = 5;

/** A project with more than this is not held in memory: no cloud takes so much. */
const mostBytes = 2 * 1024 ** 3;

/** The files that may leave this computer; with an app root, only what that app of a workspace needs. */
export async function collectPublishFiles(
  git: FileLister,
  dir: string,
  appRoot = '',
): Promise<ProjectFile[]> {
  const [ignored, listed] = await Promise.all([readIgnoreLines(dir), git.listWorkdirFiles(dir)]);
  const paths = listed.filter((path) => !isNeverUploaded(path) && !isIgnoredBy(ignored, path));
  const root = appRoot.replace(/^\.\//, '').replace(/\/$/, '');
  const isWhole = root === '' || root === '.';
  const wanted = isWhole ? paths : workspaceClosure(paths, await readPackages(dir, paths), root);
  const large = await largeFilesOfHuge(dir, wanted);
  const read = wanted.filter((path) => !large.has(path));
  const unread = [...large].map(([path, size]) => ({ path, content: new Uint8Array(), unread: size }));
  return [...(await readProjectFiles(dir, read, paths)), ...unread];
}

/** With their sizes; none of a project that fits into memory. What refers to other files is small and not among them. */
async function largeFilesOfHuge(dir: string, paths: readonly string[]): Promise<Map<string, number>> {
  const large = new Map<string, number>();
  let total = 0;
  for (const [index, path] of paths.entries()) {
    if (index % 1000 === 999) await breathe();
    const size = sizeOnDisk(join(dir, path));
    total += size;
    if (size > (isSourceLike(path) ? largestScanned : smallFileBytes)) large.set(path, size);
  }
  return total > mostBytes ? large : new Map();
}

function sizeOnDisk(file: string): number {
  try {
    return lstatSync(file).size;
  } catch {
    return 0;
  }
}

async function readPackages(dir: string, paths: string[]): Promise<PackageMap> {
  const packages = new Map<string, unknown>();
  const manifests = paths.filter((path) => path.endsWith('/package.json'));
  for (const { path, content } of await readProjectFiles(dir, manifests)) {
    try {
      packages.set(dirname(path), JSON.parse(new TextDecoder().decode(content)));
    } catch {
      // Its folder counts as no package then.
    }
  }
  return packages;
}

/**
 * In the order of the paths. What can't be read or is no file is left out, and so is a link to anything that may not
 * leave by itself: under a harmless name it would put the keys or the chat on a public site.
 */
export async function readProjectFiles(
  dir: string,
  paths: readonly string[],
  mayLeave = paths,
): Promise<ArchiveEntry[]> {
  const home = await realpath(dir);
  const ownFolders = new Map([[home, true]]);
  const leaving = new Set(mayLeave);

  function readLinked(link: string) {
    const file = realpathSync.native(link);
    const [from = '', to = ''] = [link, file].map((path) => relative(home, path).replaceAll(sep, '/'));
    return leaving.has(to) && (holdsVariables(from) || !holdsVariables(to)) ? read(file) : undefined;
  }

  function read(file: string): Uint8Array | Promise<Uint8Array> | undefined {
    const state = lstatSync(file);
    if (state.isSymbolicLink()) return readLinked(file);
    const folder = dirname(file);
    if (!ownFolders.has(folder)) ownFolders.set(folder, isBelow(home, realpathSync.native(folder)));
    if (!ownFolders.get(folder) || !state.isFile()) return undefined;
    return state.size <= smallFileBytes ? readFileSync(file) : readFile(file);
  }

  const entries: ArchiveEntry[] = [];
  let sliceEnd = 0;
  for (const path of paths) {
    if (performance.now() > sliceEnd) {
      await breathe();
      sliceEnd = performance.now() + sliceMs;
    }
    try {
      const content = await read(join(home, path));
      if (content) entries.push({ path, content });
    } catch {
      // It has gone meanwhile, or is closed to this user.
    }
  }
  return entries;
}
