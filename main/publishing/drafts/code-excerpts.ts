import { join } from 'node:path';
import { pathInside } from '../../../common/files/path-inside.ts';
import { collectFiles } from '../../../common/files/walk-files.ts';
import { cutText } from '../../../shared/text/cut-text.ts';
import { readForeignFile } from '../../projects/stack/read-foreign-file.ts';
import { redacted } from './redacted.ts';

const ignoreDirs = new Set(['node_modules', 'dist', 'build', 'ios', 'android', 'coverage', '__tests__']);
const lineLength = 200;

/** Further than any secret reaches that begins before a cut. */
const beyondCut = 4096;

const redactedStart = (text: string, max: number) => cutText(redacted(text.slice(0, max + beyondCut)), max);

export const quotedLine = (line: string): string => redactedStart(line.trim(), lineLength);

/** The beginning of a file. Nothing of one that a link leads out of the project to: it would leave the computer. */
export async function quotedFile(dir: string, path: string, max: number): Promise<string> {
  const inside = await pathInside(dir, path);
  return inside ? redactedStart(await readForeignFile(inside), max) : '';
}

export const sourcePaths = (root: string, ending: RegExp): Promise<string[]> =>
  collectFiles(root, {
    ignoreDirs,
    skipDotDirs: true,
    skipSymlinks: true,
    include: (name) => !name.startsWith('.') && ending.test(name),
    maxFiles: 400,
  });

/** What `pick` quotes of each file, under the file's path, until there are more than `max` characters. */
export async function codeExcerpts(
  root: string,
  paths: readonly string[],
  max: number,
  pick: (lines: string[]) => string,
): Promise<string> {
  const blocks: string[] = [];
  for (const path of paths) {
    const quoted = pick((await readForeignFile(join(root, path))).split('\n'));
    if (quoted) blocks.push(`# ${path}\n${quoted}`);
    if (blocks.join('\n').length > max) break;
  }
  return blocks.join('\n\n');
}
