import fs from 'node:fs';
import { realpath } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { promisify } from 'node:util';
import { inParallel } from '../../../common/in-parallel.ts';
import { isBelow } from '../../../common/path-inside.ts';
import type { Git } from '../../git/git.ts';
import { isIgnoredBy, readIgnoreLines } from './ignore-lines.ts';
import { isNeverUploaded } from './never-uploaded.ts';
import type { ArchiveEntry } from './tar-gz.ts';
import { type PackageMap, workspaceClosure } from './workspace-closure.ts';

export type FileLister = Pick<Git, 'listWorkdirFiles'>;

// For thousands of small files these take half the time of their twins in `fs/promises`.
const lstat = promisify(fs.lstat);
const readFile = promisify(fs.readFile);

/** The files that may leave this computer; with an app root, only what that app of a workspace needs. */
export async function collectPublishFiles(
  git: FileLister,
  dir: string,
  appRoot = '',
): Promise<ArchiveEntry[]> {
  const [ignored, listed] = await Promise.all([readIgnoreLines(dir), git.listWorkdirFiles(dir)]);
  const paths = listed.filter((path) => !isNeverUploaded(path) && !isIgnoredBy(ignored, path));
  const root = appRoot.replace(/^\.\//, '').replace(/\/$/, '');
  if (root === '' || root === '.') return readProjectFiles(dir, paths);
  return readProjectFiles(dir, workspaceClosure(paths, await readPackages(dir, paths), root));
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

/** In the order of the paths. What can't be read, is no file, or lies behind a link out of the project is left out. */
export async function readProjectFiles(dir: string, paths: readonly string[]): Promise<ArchiveEntry[]> {
  const home = await realpath(dir);
  const realFolders = new Map<string, Promise<string>>();

  async function read(file: string): Promise<Uint8Array | undefined> {
    const state = await lstat(file);
    if (state.isSymbolicLink()) return read(await realpath(file));
    const folder = realFolders.get(dirname(file)) ?? realpath(dirname(file));
    realFolders.set(dirname(file), folder);
    const isOwn = (await folder) === home || isBelow(home, await folder);
    return isOwn && state.isFile() ? readFile(file) : undefined;
  }

  const contents = new Map<string, Uint8Array | undefined>();
  await inParallel(paths, 32, async (path) => {
    contents.set(path, await read(join(home, path)).catch(() => undefined));
  });
  return paths.flatMap((path) => {
    const content = contents.get(path);
    return content ? [{ path, content }] : [];
  });
}
