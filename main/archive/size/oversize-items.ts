import type { OversizeItem } from '../../../shared/records/publishing/publishing.ts';
import { isEssential, kindOf } from './file-kinds.ts';
import type { FindUsage } from './references.ts';

export interface Sized {
  path: string;
  bytes: number;
}

interface Folder extends Sized {
  files: Sized[];
  /** The bytes of each file and folder directly inside. */
  children: Map<string, number>;
}

export const totalOf = (all: readonly Sized[]): number => all.reduce((sum, { bytes }) => sum + bytes, 0);
export const largestFirst = <T extends Sized>(all: readonly T[]): T[] =>
  all.toSorted((a, b) => b.bytes - a.bytes);
export const liesIn = (inner: Sized, outer: Sized): boolean => inner.path.startsWith(`${outer.path}/`);
const outermost = <T extends Sized>(all: T[]) =>
  all.filter((one) => !all.some((other) => liesIn(one, other)));

/** The few folders, then the few files, that take most of the room. */
export function oversizeItems(files: Sized[], findUsage: FindUsage): OversizeItem[] {
  const total = totalOf(files);
  const fileItem = ({ path, bytes }: Sized): OversizeItem => {
    const [kind, usedIn] = [kindOf(path), findUsage(path)];
    const canExclude = usedIn === null && kind !== 'code' && !isEssential(path);
    return { path, dir: false, bytes, files: 1, kind, usedIn, canExclude };
  };
  const folders = heavyFolders(files, total).map((folder) => folderItem(folder, folder.files.map(fileItem)));
  const heavyFiles = largestFirst(files)
    .filter((file) => file.bytes >= Math.max(total * 0.01, 512 * 1024))
    .filter((file) => !folders.some((folder) => folder.canExclude && liesIn(file, folder)))
    .slice(0, 8);
  return [...folders, ...heavyFiles.map(fileItem)];
}

/** A folder is not named for what one child of it, or its heavy folders together, hold. */
function heavyFolders(files: Sized[], total: number): Folder[] {
  const candidates = largestFirst(foldersOf(files))
    .filter(({ bytes }) => bytes >= Math.max(total * 0.05, 1024 * 1024))
    .filter(({ bytes, children }) => children.values().every((child) => child < bytes * 0.9))
    .slice(0, 8);
  const heavyInside = (folder: Folder) => outermost(candidates.filter((other) => liesIn(other, folder)));
  return candidates.filter((folder) => totalOf(heavyInside(folder)) < folder.bytes * 0.6).slice(0, 3);
}

function foldersOf(files: Sized[]): Folder[] {
  const folders = new Map<string, Folder>();
  for (const file of files) {
    const parts = file.path.split('/');
    for (const [above, child] of parts.slice(1).entries()) {
      const path = parts.slice(0, above + 1).join('/');
      const folder: Folder = folders.get(path) ?? { path, bytes: 0, files: [], children: new Map() };
      folders.set(path, folder);
      folder.bytes += file.bytes;
      folder.files.push(file);
      folder.children.set(child, (folder.children.get(child) ?? 0) + file.bytes);
    }
  }
  return [...folders.values()];
}

function folderItem({ path, bytes }: Folder, inside: OversizeItem[]): OversizeItem {
  const [kind, otherKind] = new Set(inside.map((item) => item.kind));
  return {
    path,
    dir: true,
    bytes,
    files: inside.length,
    kind: kind && !otherKind ? kind : 'other',
    usedIn: inside.find((item) => item.usedIn)?.usedIn ?? null,
    canExclude: inside.every((item) => item.canExclude),
  };
}

/** What to leave out, the largest first, until a tenth of the limit is free. It may not be enough. */
export function planOversizeExclusions(items: OversizeItem[], total: number, limit: number): string[] {
  const chosen: OversizeItem[] = [];
  for (const item of largestFirst(items.filter(({ canExclude }) => canExclude))) {
    if (total - totalOf(outermost(chosen)) <= limit * 0.9) break;
    if (!chosen.some((folder) => liesIn(item, folder))) chosen.push(item);
  }
  return chosen.map(({ path }) => path);
}
