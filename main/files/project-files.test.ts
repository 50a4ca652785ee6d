import { mkdirSync, mkdtempSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, it } from 'vitest';
import { statProjectFiles } from './project-files.ts';
import { safeProjectPath } from './project-path.ts';

const home = mkdtempSync(join(tmpdir(), 'tova-files-'));
const project = join(home, 'project');
mkdirSync(join(project, 'public'), { recursive: true });
writeFileSync(join(home, 'outside.txt'), 'x');
writeFileSync(join(project, '.env.local'), 'SECRET=1');
writeFileSync(join(project, 'public', '标志.png'), '12345');
symlinkSync(home, join(project, 'up'));
symlinkSync('.env.local', join(project, 'notes.txt'));
mkdirSync(join(project, '.git'));
symlinkSync('.git', join(project, 'versions'));
afterAll(() => rmSync(home, { recursive: true }));

it.each([
  ['src/app/page.tsx', true],
  ['./public/标志.png', true],
  ['.envrc', true],
  ['src/..hidden/a', true],
  ['', false],
  ['.', false],
  [`${'a'.repeat(301)}`, false],
  ['a\0b', false],
  ['../outside.txt', false],
  ['a/../../outside.txt', false],
  ['/etc/passwd', false],
  ['.velmora/chat.json', false],
  ['src/.GIT/config', false],
  ['Node_Modules/x', false],
  ['src/../.env', false],
  ['app/.env.production', false],
  ['up/outside.txt', false],
  ['up/project/public/标志.png', true],
  ['notes.txt', false],
  ['versions/new-hook', false],
  [7, false],
])('%j may be named by the window: %s', async (path, safe) => {
  expect((await safeProjectPath(project, path)) !== null).toBe(safe);
});

it('tells the facts of the first twelve files', async () => {
  const file = 'public/标志.png';
  const missing = Array.from({ length: 10 }, (_, index) => `missing-${index}`);
  const facts = (online: string | null) => [{ path: file, size: 5, online }];
  expect(await statProjectFiles(project, ['public', file, file, ...missing], true)).toEqual(
    facts('标志.png'),
  );
  expect(await statProjectFiles(project, [file], false)).toEqual(facts(null));
  expect(await statProjectFiles(project, ['public', 'a', ...missing, file], true)).toEqual([]);
});
