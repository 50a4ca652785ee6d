import { posix } from 'node:path';
import { setImmediate as breathe } from 'node:timers/promises';
import type { ArchiveEntry } from '../tar-gz.ts';
import { isSourceLike } from './file-kinds.ts';

/** A file whose code refers to this path, or null. Code may leave out the ending, an address can't: that is `whole`. */
export type FindUsage = (path: string, how?: { whole: boolean }) => string | null;

/** For each name, the first two files that mention it: one may be the very file that is asked about. */
type Mentions = Map<string, readonly string[]>;

interface ReferenceIndex {
  names: Mentions;
  /** Mentioned behind a slash, perhaps without its ending. */
  afterSlash: Mentions;
  /** Folders from which paths are built while the code runs. */
  dirs: Mentions;
}

const separators = '\\s"\'`()<>{}[\\],;=|\\\\';
const separator = new RegExp(`[${separators}]`);
const token = new RegExp(`[^${separators}]+`, 'g');
// Begins only where a part begins: else a long line of base64 would be read again from each of its characters.
const builtPath = new RegExp(
  `(?<![^${separators}/])([^${separators}/]+)/[^${separators}/$]*(?:\\$\\{|["'\`]\\s*\\+)`,
  'g',
);
const globCall = /(?:glob(?:Sync)?|require\.context)\s*\(\s*["'`]([^"'`]+)["'`]/g;
const lockFile = /(^|\/)(pnpm-lock\.yaml|package-lock\.json)$/;
/** What is larger is no code that somebody has written. */
export const largestScanned = 4 * 1024 * 1024;

export async function indexReferences(files: readonly ArchiveEntry[]): Promise<FindUsage> {
  const { decodeHtml } = await import('../../../common/formats/html-text.ts');
  const sources = files.filter(({ path }) => isSourceLike(path));
  const index: ReferenceIndex = { names: new Map(), afterSlash: new Map(), dirs: new Map() };
  for (const [at, { path, content }] of sources.entries()) {
    if (content.length > largestScanned || lockFile.test(path)) continue;
    const written = new TextDecoder().decode(content);
    const text = decodeHtml(written);
    if (text !== written) sources[at] = { path, content: Buffer.from(text) };
    noteReferences(index, path, text);
    await breathe();
  }
  return (path, { whole } = { whole: false }) => findUsage(index, sources, path, whole);
}

function noteReferences({ names, afterSlash, dirs }: ReferenceIndex, path: string, text: string): void {
  const note = (mentions: Mentions, name = '') => {
    const users = mentions.get(name) ?? [];
    const isNews = users.length < 2 && !users.includes(path);
    if (isNews && !['', '.', '..'].includes(name)) mentions.set(name, [...users, path]);
  };
  for (const [found] of text.matchAll(token)) {
    for (const [position, part] of unescaped(found).split('/').entries()) {
      const [name] = part.split(/[?#]/, 1);
      note(names, name);
      if (position > 0) note(afterSlash, name);
    }
  }
  for (const [, folder] of text.matchAll(builtPath)) note(dirs, folder);
  for (const [, pattern = ''] of text.matchAll(globCall)) {
    for (const part of pattern.split('/')) if (!part.includes('*')) note(dirs, part);
  }
}

function unescaped(text: string): string {
  try {
    return text.includes('%') ? decodeURIComponent(text) : text;
  } catch {
    return text;
  }
}

function findUsage(
  index: ReferenceIndex,
  sources: ArchiveEntry[],
  path: string,
  whole: boolean,
): string | null {
  // Code names `logo.png` and gets `logo@2x.png` on a sharper screen.
  const name = posix.basename(path).replace(/@\d+(\.\d+)?x(?=\.[^.]+$)/, '');
  const stem = posix.parse(name).name;
  const folders = path.split('/').slice(0, -1);
  const indexed = [
    index.names.get(name),
    index.names.get(encodeURIComponent(name)),
    stem.length >= 2 && !whole ? index.afterSlash.get(stem) : undefined,
    ...folders.map((folder) => index.dirs.get(folder)),
  ]
    .flatMap((users) => users ?? [])
    .find((user) => user !== path);
  if (indexed || !separator.test(name)) return indexed ?? null;
  // Even a page that writes spaces as they are has to escape what would end or change an address.
  const spellings = [name, name.replace(/[%#?]/g, encodeURIComponent)];
  const mentions = ({ buffer, byteOffset, length }: Uint8Array) =>
    spellings.some((spelling) => Buffer.from(buffer, byteOffset, length).includes(spelling));
  return sources.find((file) => file.path !== path && mentions(file.content))?.path ?? null;
}
