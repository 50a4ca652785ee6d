import { existsSync } from 'node:fs';
import { readdir, readFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { expect, test } from 'vitest';

const root = join(import.meta.dirname, '..');
const sources = 'common desktop dev main packages renderer scripts shared tests worker'.split(' ');
const pathPattern = /^\w[\w.-]*(?:\/[\w.-]*)+$|^[\w.-]+\.(?:cjs|css|json|mjs|tsx?)$/;
/** On a person's computer, or made by a build. */
const elsewherePattern = /^(?:dist|updates|Velmora)\//;

/** Answers what a guide names and isn't there. A path may begin in a folder that its section has named before. */
function missingIn(guide: string, from: string, names: ReadonlySet<string>): string[] {
  const missing: string[] = [];
  let folders = new Set<string>();
  for (const line of guide.split('\n')) {
    if (line.startsWith('#')) folders = new Set(['', from]);
    const marked = [...line.matchAll(/`([^`]+)`/g)].map(([, text = '']) => text);
    const links = [...line.matchAll(/\]\(([^)#:]+)[^):]*\)/g)].map(([, text = '']) => text);
    for (const path of [...marked.filter((text) => pathPattern.test(text)), ...links]) {
      if (elsewherePattern.test(path) || names.has(path)) continue;
      const home = [...folders].find((folder) => existsSync(join(root, folder, path)));
      if (home === undefined) missing.push(path);
      else for (let at = join(home, path); at !== '.'; at = dirname(at)) folders.add(at);
    }
    for (const name of marked) if (sources.includes(name)) folders.add(name);
  }
  return missing;
}

test('the code that a guide quotes stands where it says', async () => {
  const guide = await readFile(join(root, 'ARCHITECTURE.md'), 'utf8');
  const quotes = [...guide.matchAll(/```ts\n\/\/ (\S+)\n([^`]+)\n```/g)];
  expect(quotes).not.toEqual([]);
  for (const [, file = '', code] of quotes) expect(await readFile(join(root, file), 'utf8')).toContain(code);
});

test.each(['README.md', 'ARCHITECTURE.md', 'docs/rooms.md'])('all paths in %s exist', async (guide) => {
  const files = await Promise.all(sources.map((folder) => readdir(join(root, folder), { recursive: true })));
  const names = new Set(files.flat().map((path) => path.split(/[\\/]/).at(-1) ?? ''));
  expect(missingIn(await readFile(join(root, guide), 'utf8'), dirname(guide), names)).toEqual([]);
});
