import { type Dirent, readdirSync, statSync } from 'node:fs';
import { access, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { setImmediate as breathe } from 'node:timers/promises';

export interface WalkOptions {
  /** Relative folder where the walk begins. */
  start?: string;
  /** Deepest folder level read; the starting folder is level 0. */
  maxDepth?: number;
  /** Each folder's entries in the order of their names. */
  sort?: boolean;
  followSymlinks?: boolean;
  skipSymlinks?: boolean;
  /** Names of folders never entered. */
  ignoreDirs?: ReadonlySet<string>;
  /** Folders never entered, by their path from the root. */
  ignorePaths?: Pick<ReadonlySet<string>, 'has'>;
  skipDotDirs?: boolean;
  /** A name that is no UTF-8 reaches us with replacement signs, and nothing can be opened by it. */
  skipGarbled?: boolean;
  /** A folder that cannot be read fails the walk instead of being passed over. */
  throwOnError?: boolean;
  onSkip?(rel: string, reason: SkipReason): void;
}

export type SkipReason = 'symlink' | 'dir' | 'garbled';

export interface CollectOptions extends WalkOptions {
  include?(name: string): boolean;
  maxFiles?: number;
}

export interface WalkEntry {
  name: string;
  /** From the root, parts joined by `/`. */
  rel: string;
  abs: string;
  isFile: boolean;
}

type Kind = 'symlink' | 'dir' | 'file' | 'other' | 'gone';

const kindOf = (entry: Pick<Dirent, 'isSymbolicLink' | 'isDirectory' | 'isFile'>): Kind =>
  entry.isSymbolicLink() ? 'symlink' : entry.isDirectory() ? 'dir' : entry.isFile() ? 'file' : 'other';

function targetKind(link: string): Kind {
  const target = statSync(link, { throwIfNoEntry: false });
  return target ? kindOf(target) : 'gone';
}

function skipReason(name: string, rel: string, kind: Kind, options: WalkOptions): SkipReason | undefined {
  if (options.skipGarbled && name.includes('\ufffd')) return 'garbled';
  if (kind === 'symlink' && options.skipSymlinks) return 'symlink';
  const isLeftOut =
    options.ignoreDirs?.has(name) ||
    options.ignorePaths?.has(rel) ||
    (options.skipDotDirs && name.startsWith('.'));
  return kind === 'dir' && isLeftOut ? 'dir' : undefined;
}

function entriesOf(folder: string, { sort, throwOnError }: WalkOptions): Dirent[] {
  try {
    const entries = readdirSync(folder, { withFileTypes: true });
    return sort ? entries.sort((a, b) => (a.name < b.name ? -1 : a.name > b.name ? 1 : 0)) : entries;
  } catch (error) {
    if (throwOnError) throw error;
    return [];
  }
}

export function* walkDirSync(root: string, options: WalkOptions = {}): Generator<WalkEntry> {
  const { start = '', maxDepth = Number.POSITIVE_INFINITY, followSymlinks } = options;
  const read = (path: string) => ({ path, entries: entriesOf(join(root, path), options).values() });
  // The open folders stand in a list: generators in each other overflow the stack where folders are nested by hundreds.
  const open = [read(start)];
  for (let folder = open.at(-1); folder; folder = open.at(-1)) {
    const entry = folder.entries.next().value;
    if (!entry) {
      open.pop();
      continue;
    }
    const { name } = entry;
    const rel = folder.path ? `${folder.path}/${name}` : name;
    const abs = join(root, rel);
    const kind = followSymlinks && entry.isSymbolicLink() ? targetKind(abs) : kindOf(entry);
    const reason = skipReason(name, rel, kind, options);
    if (reason) options.onSkip?.(rel, reason);
    else if (kind !== 'dir' && kind !== 'gone') yield { name, rel, abs, isFile: kind === 'file' };
    else if (kind === 'dir' && open.length <= maxDepth) open.push(read(rel));
  }
}

/** The same, and other work gets its turn between. */
export async function* walkDir(root: string, options?: WalkOptions): AsyncGenerator<WalkEntry> {
  for (const entry of walkDirSync(root, options)) {
    await breathe();
    yield entry;
  }
}

export async function collectFiles(
  root: string,
  { include = () => true, maxFiles = Number.POSITIVE_INFINITY, ...options }: CollectOptions = {},
): Promise<string[]> {
  const found: string[] = [];
  for await (const { name, rel } of walkDir(root, options)) {
    if (found.length >= maxFiles) break;
    if (include(name)) found.push(rel);
  }
  return found;
}

export const collectFilesSync = (
  root: string,
  { include = () => true, maxFiles = Number.POSITIVE_INFINITY, ...options }: CollectOptions = {},
): string[] =>
  walkDirSync(root, options)
    .filter(({ name }) => include(name))
    .take(maxFiles)
    .map(({ rel }) => rel)
    .toArray();

export const pathExists = (path: string): Promise<boolean> =>
  access(path).then(
    () => true,
    () => false,
  );

export const isFolder = async (path: string): Promise<boolean> =>
  (await stat(path).catch(() => undefined))?.isDirectory() === true;
