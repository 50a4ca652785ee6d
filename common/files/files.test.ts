import { mkdir, mkdtemp, stat, symlink, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { closeToOthers } from './close-to-others.ts';
import { isBelow, pathInside } from './path-inside.ts';
import { type CollectOptions, collectFiles, collectFilesSync } from './walk-files.ts';

let root: string;
beforeEach(async () => {
  root = await mkdtemp(join(tmpdir(), 'tova-files-'));
  for (const path of ['b.txt', 'a/one.ts', 'a/deep/two.ts', 'node_modules/x/index.js', '.git/config']) {
    await mkdir(dirname(join(root, path)), { recursive: true });
    await writeFile(join(root, path), path);
  }
  await symlink('/etc', join(root, 'out'));
  await symlink('a', join(root, 'link'));
  await symlink('nowhere', join(root, 'gone'));
});

test('paths stay inside their folder, links included', async () => {
  expect(await pathInside(root, 'a/new/file.ts')).toBe(join(root, 'a/new/file.ts'));
  expect(await pathInside(root, 'link/one.ts')).toBe(join(root, 'link/one.ts'));
  for (const path of ['out/passwd', 'gone', 'gone/new.txt', '../x', '.', '', '/etc/passwd', 'a/../..']) {
    expect(await pathInside(root, path), path).toBeUndefined();
  }
  expect(isBelow('/a/b', '/a/bc')).toBe(false);
  expect(isBelow('/a/b', '/a/b/..c')).toBe(true);
});

describe('walking', () => {
  const cases: [string, CollectOptions, string[]][] = [
    [
      'links are listed, not followed',
      { ignoreDirs: new Set(['node_modules']), skipDotDirs: true },
      ['a/deep/two.ts', 'a/one.ts', 'b.txt', 'gone', 'link', 'out'],
    ],
    [
      'links left out',
      { ignoreDirs: new Set(['node_modules']), skipDotDirs: true, skipSymlinks: true },
      ['a/deep/two.ts', 'a/one.ts', 'b.txt'],
    ],
    ['depth and names', { maxDepth: 1, include: (name) => name.endsWith('.ts') }, ['a/one.ts']],
    ['links followed', { start: 'link', followSymlinks: true }, ['link/deep/two.ts', 'link/one.ts']],
    ['no more than asked for', { maxFiles: 2, skipDotDirs: true }, ['a/deep/two.ts', 'a/one.ts']],
  ];
  test.each(cases)('%s', async (_name, options, found) => {
    expect(await collectFiles(root, { sort: true, ...options })).toEqual(found);
    expect(collectFilesSync(root, { sort: true, ...options })).toEqual(found);
  });
});

test.runIf(process.platform !== 'win32')(
  'other users are kept out of our folders, not of one that was shared elsewhere',
  async () => {
    const top = join(root, 'computer');
    vi.stubEnv('HOME', join(top, 'home'));
    const folders = ['home/made', 'home/there', 'shared'].map((name) => join(top, name));
    for (const folder of folders.slice(1)) await mkdir(folder, { recursive: true, mode: 0o755 });
    for (const folder of folders) await closeToOthers(folder);
    const modes = await Promise.all(folders.map(async (folder) => (await stat(folder)).mode & 0o777));
    expect(modes).toEqual([0o700, 0o700, 0o755]);
  },
);
