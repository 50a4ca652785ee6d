import type { Dirent } from 'node:fs';
import { opendir, stat } from 'node:fs/promises';
import { join, posix } from 'node:path';
import { cutText } from '../../../shared/text/cut-text.ts';
import { formatBytes } from '../../../shared/text/format-bytes.ts';
import { readBytes } from '../../projects/stack/app-files.ts';
import { redacted } from '../drafts/redacted.ts';

const limits = { lines: 400, depth: 5, entries: 30, entriesRead: 10_000, characters: 14_000 };
const quoted = { keyFiles: 4, pages: 2, files: 5, lines: 30, characters: 1500, bytesRead: 8192 };

/** Beside all that begins with a dot. */
const leftOut = new Set(['node_modules', 'coverage', 'Pods', 'vendor', '__pycache__', 'venv', '_import']);
const keyFile =
  /^(readme(\.\w+)?|package\.json|index\.html?|requirements\.txt|pyproject\.toml|composer\.json|go\.mod|pom\.xml|gemfile|pubspec\.yaml)$/i;

/** What a model needs to judge a folder: its upper levels and the beginning of a few telling files. */
export async function folderOutline(root: string): Promise<string> {
  const { lines, files } = await walk(root);
  const excerpts = await Promise.all(filesToQuote(files).map((path) => excerpt(root, path)));
  const outline = `Folder outline:\n${lines.slice(0, limits.lines).join('\n')}\n\n${excerpts.join('\n\n')}`;
  return cutText(redacted(outline), limits.characters);
}

/** Level by level, until there are lines enough. */
async function walk(root: string) {
  const lines: string[] = [];
  const files: string[] = [];
  const folders = [{ path: '.', depth: 0 }];
  for (const folder of folders) {
    if (lines.length >= limits.lines) break;
    const entries = await listFolder(join(root, folder.path));
    for (const entry of entries.slice(0, limits.entries)) {
      const path = posix.join(folder.path, entry.name);
      if (entry.isFile()) {
        files.push(path);
        lines.push(`${path} (${await sizeOf(join(root, path))})`);
      } else {
        lines.push(`${path}/`);
        if (folder.depth + 1 < limits.depth) folders.push({ path, depth: folder.depth + 1 });
      }
    }
    const more = entries.length - limits.entries;
    if (more > 0) lines.push(`${folder.path}/… (+${more} more)`);
  }
  return { lines, files };
}

const byName = new Intl.Collator().compare;

/** Folders first. No links, which may lead out or in a circle, and no pipes, which never end. */
async function listFolder(folder: string): Promise<Dirent[]> {
  const entries: Dirent[] = [];
  try {
    for await (const entry of await opendir(folder, { bufferSize: 512 })) {
      if (entries.push(entry) === limits.entriesRead) break;
    }
  } catch {
    return [];
  }
  return entries
    .filter((entry) => entry.isFile() || entry.isDirectory())
    .filter(({ name }) => !name.startsWith('.') && !leftOut.has(name))
    .sort((a, b) => Number(a.isFile()) - Number(b.isFile()) || byName(a.name, b.name));
}

const sizeOf = async (file: string) => formatBytes((await stat(file).catch(() => undefined))?.size ?? 0);

function filesToQuote(files: readonly string[]): string[] {
  const keyFiles = files.filter((path) => keyFile.test(posix.basename(path))).slice(0, quoted.keyFiles);
  const pages = files.filter((path) => /\.html?$/i.test(path) && !keyFiles.includes(path));
  return [...keyFiles, ...pages.slice(0, quoted.pages)].slice(0, quoted.files);
}

async function excerpt(root: string, path: string): Promise<string> {
  // Secrets go before the cut: half of one would not be recognised.
  const beginning = await readBytes({ root }, path, quoted.bytesRead);
  const text = redacted(beginning?.toString() ?? '');
  const firstLines = text.split('\n', quoted.lines).join('\n');
  return `--- ${path} (first lines) ---\n${cutText(firstLines, quoted.characters)}`;
}
