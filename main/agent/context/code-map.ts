import { readFile, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { collectFiles } from '../../../common/files/walk-files.ts';
import { inParallel } from '../../../common/waiting/in-parallel.ts';
import { cutText } from '../../../shared/text/cut-text.ts';

/** One line for each source file, by its path and in the order of the paths. */
export type CodeMap = ReadonlyMap<string, string>;

/** The lines read earlier, each with its file's size and times of change. */
export type KnownLines = Map<string, { stamp: string; line: string }>;

const shownNames = 12;
const ignoreDirs = new Set([
  'node_modules',
  'dist',
  'build',
  'ios',
  'android',
  'public',
  'assets',
  'kits',
  'scripts',
  '_import',
  'coverage',
]);

const isSource = (name: string) =>
  /\.(?:[jt]sx?|mjs)$/.test(name) && !/\.d\.ts$|\.test\.|\.config\./.test(name);

/** Reads only the files that have changed since they became known. */
export async function scanCodeMap(projectDir: string, known: KnownLines = new Map()): Promise<CodeMap> {
  const options = {
    ignoreDirs,
    skipDotDirs: true,
    skipSymlinks: true,
    sort: true,
    include: isSource,
    maxFiles: 300,
  };
  const paths = (await collectFiles(projectDir, options)).sort();
  await inParallel(paths, 32, (path) => learnLine(projectDir, path, known).catch(() => known.delete(path)));
  const map = new Map<string, string>();
  for (const path of paths) {
    const line = known.get(path)?.line;
    if (line) map.set(path, line);
  }
  return map;
}

async function learnLine(projectDir: string, path: string, known: KnownLines): Promise<void> {
  const file = join(projectDir, path);
  const { size, mtimeMs, ctimeMs } = await stat(file);
  const stamp = `${size} ${mtimeMs} ${ctimeMs}`;
  if (known.get(path)?.stamp === stamp) return;
  known.set(path, { stamp, line: codeMapLine(path, await readFile(file, 'utf8')) });
}

const namedExport =
  /^export\s+(?:default\s+)?(?:async\s+)?(?:function\s*\*\s*|(?:function|const|let|class|interface|type|enum)\s+)([\w$]+)/gm;
const namelessDefault = /^export\s+default\b(?!\s+(?:async\s+)?(?:function[\s*]+|class\s+)[\w$])/m;

export function codeMapLine(path: string, text: string): string {
  const found = [...text.matchAll(namedExport)].map(([, name]) => name);
  const names = [...new Set(namelessDefault.test(text) ? [...found, 'default'] : found)];
  const head = `${path}(${text.split('\n').length} 行)`;
  if (names.length === 0) return head;
  const more = names.length > shownNames ? ` 等 ${names.length} 个` : '';
  return `${head}:${names.slice(0, shownNames).join(', ')}${more}`;
}

export function formatCodeMap(map: CodeMap, budget = 6000): string {
  if (map.size === 0) return '';
  let lines = '';
  let left = map.size;
  for (const line of map.values()) {
    if (lines.length + line.length > budget) break;
    lines += `${line}\n`;
    left--;
  }
  const rest = left > 0 ? `…还有 ${left} 个文件没列出,用 list_files / search_files 查\n` : '';
  return `【代码地图】本项目的源码文件(路径(行数):导出的函数 / 组件 / 类型)。写新功能前先看有没有现成的可以复用;要改的文件先 read_file 再改,别凭印象:\n${lines}${rest}`;
}

export function codeMapChanges(before: CodeMap, now: CodeMap): string {
  const budget = 3000;
  const changed = [...now].filter(([path, line]) => before.get(path) !== line).map(([, line]) => line);
  const deleted = [...before.keys()].filter((path) => !now.has(path)).map((path) => `${path}(已删除)`);
  const text = [...changed, ...deleted].join('\n');
  if (!text) return '';
  const shown = text.length > budget ? `${cutText(text, budget)}\n…(更多变化用 list_files 查)` : text;
  return `【代码地图更新】和之前给你的代码地图相比,有变化的文件:\n${shown}\n`;
}
