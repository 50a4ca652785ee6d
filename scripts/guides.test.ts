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

/** Set by the application itself, for its own programs and for a repository's workflow. */
const handedOn = /^(?:TOVA_(?:DOOR_\w+|GIT_CA_FILE|APP_ID|CLOUD)|VELMORA_ALIAS_ROOT|VELMORA_SMOKE_?)$/;

test('the README lists each variable that a person can set', async () => {
  const readme = await readFile(join(root, 'README.md'), 'utf8');
  const names = new Set<string>();
  for (const folder of ['desktop', 'dev', 'main', 'scripts']) {
    for (const file of await readdir(join(root, folder), { recursive: true })) {
      if (!/(?<!\.test|\.fixture)\.m?ts$/.test(file)) continue;
      const code = await readFile(join(root, folder, file), 'utf8');
      for (const [name] of code.matchAll(/\b(?:VELMORA|TOVA|DEEPSEEK)_[A-Z\d_]+/g)) names.add(name);
    }
  }
  const listed = (name: string) => readme.includes(`\`${name.replace('VELMORA_SMOKE_', '')}\``);
  expect([...names].filter((name) => !handedOn.test(name) && !listed(name))).toEqual([]);
});
