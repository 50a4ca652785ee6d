import { setImmediate } from 'node:timers/promises';
import { type CheckContext, displayPath } from '../check-context.ts';
import { type CodeFile, walkCodeFiles } from './walk-code-files.ts';

export interface CodeMatch {
  file: string;
  line: number;
  match: RegExpExecArray;
  /** The whole file. */
  text: string;
}

export interface SearchOptions {
  onlySource?: boolean;
  limit?: number;
  /** Asked before the limit is counted, so that matches of no interest can't crowd out the others. */
  counts?(found: CodeMatch): boolean;
}

export function codeFiles(context: CheckContext): Promise<CodeFile[]> {
  context.codeCache ??= walkCodeFiles(context.root);
  return context.codeCache;
}

/** The rest of a project whose app lies in a folder of its own. */
export function siblingFiles(context: CheckContext): Promise<CodeFile[]> {
  const app = displayPath(context, '.');
  context.siblingCache ??= app ? walkCodeFiles(context.dir, app) : Promise.resolve([]);
  return context.siblingCache;
}

export const isSourceFile = (path: string): boolean =>
  /\.(jsx?|tsx?|mjs|cjs|vue|svelte|dart|kt|java|swift|mm?)$/i.test(path);

/** So many characters are searched before the main process gets a turn again. */
const stretch = 1_000_000;

/** The lines that match. A file is tried whole first, so the pattern may hold neither `^` nor `$`. */
export async function searchCode(
  context: CheckContext,
  pattern: RegExp,
  { onlySource = false, limit = 200, counts }: SearchOptions = {},
): Promise<CodeMatch[]> {
  const matches: CodeMatch[] = [];
  let searched = 0;
  for (const { rel: file, text } of await codeFiles(context)) {
    if (onlySource && !isSourceFile(file)) continue;
    searched += text.length;
    if (searched > stretch) searched = await setImmediate(0);
    if (!pattern.test(text)) continue;
    for (const [index, line] of text.split('\n').entries()) {
      const match = pattern.exec(line);
      const found = match && { file, line: index + 1, match, text };
      if (found && (counts?.(found) ?? true) && matches.push(found) === limit) return matches;
    }
  }
  return matches;
}

export const firstUse = async (context: CheckContext, pattern: RegExp): Promise<CodeMatch | undefined> =>
  (await searchCode(context, pattern, { onlySource: true, limit: 1 }))[0];

export const codeHas = async (context: CheckContext, pattern: RegExp): Promise<boolean> =>
  (await firstUse(context, pattern)) !== undefined;

export const placeOf = ({ file, line }: Pick<CodeMatch, 'file' | 'line'>): string => `${file}:${line}`;

/** The first secure address in a text that holds one of these words. */
export const addressWith = (text: string, words: RegExp): string | undefined =>
  text.match(/https:\/\/[^\s"'`<>)]+/gi)?.find((address) => words.test(address));
