import { type Dirent, readdirSync, statSync } from 'node:fs';
import { access, readdir, stat } from 'node:fs/promises';
import { join } from 'node:path';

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
type Step = 'skip' | 'enter' | 'yield';

const kindOf = (entry: Pick<Dirent, 'isSymbolicLink' | 'isDirectory' | 'isFile'>): Kind =>
  entry.isSymbolicLink() ? 'symlink' : entry.isDirectory() ? 'dir' : entry.isFile() ? 'file' : 'other';

function walkStep(name: string, rel: string, kind: Kind, options: WalkOptions): Step {
  if (kind === 'gone') return 'skip';
  const reason = skipReason(name, rel, kind, options);
  if (!reason) return kind === 'dir' ? 'enter' : 'yield';
  options.onSkip?.(rel, reason);
  return 'skip';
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

const ordered = (entries: Dirent[], sort: boolean | undefined) =>
  sort ? entries.sort((a, b) => (a.name < b.name ? -1 : a.name > b.name ? 1 : 0)) : entries;

const below = (folder: string, name: string) => (folder ? `${folder}/${name}` : name);

/** A folder whose entries are being walked. */
interface OpenFolder {
  path: string;
  entries: Iterator<Dirent, undefined>;
}

// The open folders stand in a list: generators in each other overflow the stack where folders are nested by hundreds.
const canEnter = (open: readonly OpenFolder[], { maxDepth = Number.POSITIVE_INFINITY }: WalkOptions) =>
  open.length <= maxDepth;

export async function* walkDir(root: string, options: WalkOptions = {}): AsyncGenerator<WalkEntry> {
  const read = async (path: string): Promise<OpenFolder> => {
    const entries = await readdir(join(root, path), { withFileTypes: true }).catch((error) => {
      if (options.throwOnError) throw error;
      return [];
    });
    return { path, entries: ordered(entries, options.sort).values() };
  };
  const open = [await read(options.start ?? '')];
  for (let folder = open.at(-1); folder; folder = open.at(-1)) {
    const entry = folder.entries.next().value;
    if (!entry) {
      open.pop();
      continue;
    }
    const rel = below(folder.path, entry.name);
    const abs = join(root, rel);
    let kind = kindOf(entry);
    if (kind === 'symlink' && options.followSymlinks) kind = await stat(abs).then(kindOf, () => 'gone');
    const step = walkStep(entry.name, rel, kind, options);
    if (step === 'enter' && canEnter(open, options)) open.push(await read(rel));
    else if (step === 'yield') yield { name: entry.name, rel, abs, isFile: kind === 'file' };
  }
}

export function* walkDirSync(root: string, options: WalkOptions = {}): Generator<WalkEntry> {
  const read = (path: string): OpenFolder => ({
    path,
    entries: ordered(readNow(join(root, path), options.throwOnError), options.sort).values(),
  });
  const open = [read(options.start ?? '')];
  for (let folder = open.at(-1); folder; folder = open.at(-1)) {
    const entry = folder.entries.next().value;
    if (!entry) {
      open.pop();
      continue;
    }
    const rel = below(folder.path, entry.name);
    const abs = join(root, rel);
    let kind = kindOf(entry);
    if (kind === 'symlink' && options.followSymlinks) {
      const target = statSync(abs, { throwIfNoEntry: false });
      kind = target ? kindOf(target) : 'gone';
    }
    const step = walkStep(entry.name, rel, kind, options);
    if (step === 'enter' && canEnter(open, options)) open.push(read(rel));
    else if (step === 'yield') yield { name: entry.name, rel, abs, isFile: kind === 'file' };
  }
}

function readNow(folder: string, throwOnError?: boolean): Dirent[] {
  try {
    return readdirSync(folder, { withFileTypes: true });
  } catch (error) {
    if (throwOnError) throw error;
    return [];
  }
}

export async function collectFiles(root: string, options: CollectOptions = {}): Promise<string[]> {
  const found: string[] = [];
  const { include, maxFiles = Number.POSITIVE_INFINITY } = options;
  if (maxFiles <= 0) return found;
  for await (const entry of walkDir(root, options)) {
    if (include && !include(entry.name)) continue;
    found.push(entry.rel);
    if (found.length >= maxFiles) break;
  }
  return found;
}

export function collectFilesSync(root: string, options: CollectOptions = {}): string[] {
  const found: string[] = [];
  const { include, maxFiles = Number.POSITIVE_INFINITY } = options;
  if (maxFiles <= 0) return found;
  for (const entry of walkDirSync(root, options)) {
    if (include && !include(entry.name)) continue;
    found.push(entry.rel);
    if (found.length >= maxFiles) break;
  }
  return found;
}

export const pathExists = (path: string): Promise<boolean> =>
  access(path).then(
    () => true,
    () => false,
  );

export const isFolder = async (path: string): Promise<boolean> =>
  (await stat(path).catch(() => undefined))?.isDirectory() === true;
