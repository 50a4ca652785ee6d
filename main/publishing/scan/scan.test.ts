import { execFileSync } from 'node:child_process';
import { symlink } from 'node:fs/promises';
import { join } from 'node:path';
import { MockLanguageModelV4 } from 'ai/test';
import { describe, expect, test } from 'vitest';
import { replaceFile } from '../../../common/files/writing/replace-file.ts';
import { testFolder } from '../../account/session.fixture.ts';
import { folderOutline } from './folder-outline.ts';
import { scanFolder } from './scan-folder.ts';

async function folderWith(files: Record<string, string>): Promise<string> {
  const folder = await testFolder();
  await Promise.all(Object.entries(files).map(([path, text]) => replaceFile(join(folder, path), text)));
  return folder;
}

const saying = (text: string) => async () =>
  new MockLanguageModelV4({
    doGenerate: {
      content: [{ type: 'text', text }],
      finishReason: { unified: 'stop', raw: 'stop' },
      usage: {
        inputTokens: { total: 1, noCache: 1, cacheRead: 0, cacheWrite: 0 },
        outputTokens: { total: 1, text: 1, reasoning: 0 },
      },
      warnings: [],
    },
  });
const unreachable = () => Promise.reject(new Error('fetch failed'));
const unsure = { verdict: 'unsure', dir: '.', summary: '', by: 'ai' };

test('the structure decides where it can, and a failure is no verdict', async () => {
  const folder = await folderWith({
    'mobile/package.json': '{"dependencies":{"expo":"1"}}',
    'more/site/index.html': '<h1>Bread</h1>',
    'texts/menu.txt': 'Bread',
  });
  const scan = (path: string) => scanFolder(join(folder, path), unreachable, 'en-US');
  const ruled = { summary: '', by: 'rules' };
  expect(await scan('.')).toEqual({ ...ruled, verdict: 'app', dir: 'mobile', options: ['more/site'] });
  expect(await scan('more/site')).toEqual({ ...ruled, verdict: 'site', dir: '.' });
  expect(await scan('texts/menu.txt')).toEqual({ ...unsure, by: 'rules' });
  expect(await scan('texts')).toEqual(unsure);
});

test.each([
  [
    'So: {"verdict":"materials","dir":"./texts/","summary":" A\\n menu "} Done.',
    { verdict: 'materials', dir: 'texts', summary: 'A menu' },
  ],
  ['{"verdict":"site","dir":"texts","summary":"Pages"}', { verdict: 'code', dir: 'texts' }],
  ['{"verdict":"code","dir":"texts/../.."}', { verdict: 'code' }],
  ['{"verdict":"code","dir":"/texts"}', { verdict: 'code' }],
  ['{"verdict":"code","dir":"outside"}', { verdict: 'code' }],
  ['{"verdict":"unsure","options":[".","texts","invented","outside"]}', { options: ['texts'] }],
  ['{"verdict":"app"}', {}],
  ['I cannot tell.', {}],
])('the model says %s', async (answer, verdict) => {
  const folder = await folderWith({ 'texts/menu.txt': 'Bread' });
  await symlink(await testFolder(), join(folder, 'outside'), 'junction');
  expect(await scanFolder(folder, saying(answer), 'en-US')).toEqual({ ...unsure, ...verdict });
});

describe('the outline', () => {
  test('lists level by level and quotes no secret, not even the half before a cut', async () => {
    const folder = await folderWith({
      'README.md': `${'.'.repeat(1485)} sk-${'a1'.repeat(16)}`,
      'a/b/c/d/e/deep.txt': '',
      '.env': 'A=1',
      'node_modules/x/package.json': '{}',
    });
    expect(await folderOutline(folder)).toBe(
      'Folder outline:\na/\nREADME.md (1 KB)\na/b/\na/b/c/\na/b/c/d/\na/b/c/d/e/\n\n' +
        `--- README.md (first lines) ---\n${'.'.repeat(1485)} [REDACTED]`,
    );
  });

  test('of a large folder stays short', async () => {
    const names = Array.from({ length: 45 * 14 }, (_, n) => [`${n % 45}/${n}.txt`, '']);
    const lines = (await folderOutline(await folderWith(Object.fromEntries(names)))).trim().split('\n');
    expect(lines[31]).toBe('./… (+15 more)');
    expect(lines).toHaveLength(401);
  });
});

test.skipIf(process.platform === 'win32')(
  'circles of links, pipes and endless files hold nothing up',
  async () => {
    const folder = await folderWith({ 'texts/menu.txt': 'Bread' });
    await symlink(folder, join(folder, 'texts', 'again'));
    await symlink('/dev/zero', join(folder, 'pubspec.yaml'));
    execFileSync('mkfifo', [join(folder, 'package.json')]);
    expect((await scanFolder(folder, saying('{"verdict":"materials"}'), 'en-US')).verdict).toBe('materials');
    expect(await folderOutline(folder)).toBe('Folder outline:\ntexts/\ntexts/menu.txt (5 B)\n\n');
  },
);
