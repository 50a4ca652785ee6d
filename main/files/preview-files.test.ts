import { copyFile, mkdir, mkdtemp, symlink, truncate, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { expect, it } from 'vitest';
import { withTunedValues } from './game-tune.ts';
import { defaultIconDigests, readLaunchFiles } from './launch-files.ts';
import { listSitePages } from './site-pages.ts';

async function folderWith(files: Record<string, string>): Promise<string> {
  const dir = await mkdtemp(join(tmpdir(), 'tova-preview-files-'));
  for (const [path, text] of Object.entries(files)) {
    await mkdir(dirname(join(dir, path)), { recursive: true });
    await writeFile(join(dir, path), text);
  }
  return dir;
}

it('writes tuned values in their place and names those that have none', () => {
  const file = (speed: string, size: string) =>
    `maxspeed: { value: 9 }, speed: { min: -1, value: ${speed} }, size : {value:${size}},
     far: { value: 1e3 }, open: { min: 0 }, next: { value: 7 }`;
  const values = { speed: 1.23456, size: -2, far: 5, open: 1, next: Number.NaN, 'a.*': 1, gone: 1 };
  expect(withTunedValues(file('1', '-0.5'), values)).toEqual({
    text: file('1.2346', '-2'),
    missing: ['far', 'open', 'next', 'a.*', 'gone'],
  });
});

it('lists the pages that have a fixed address, and each document once', async () => {
  const pages = ['', '(shop)/cart/', 'about/', 'cart/', 'item/[id]/', 'api/x/', '_own/', '@modal/'];
  const dir = await folderWith({
    ...Object.fromEntries(pages.map((folder) => [`src/app/${folder}page.tsx`, ''])),
    'app/other/page.tsx': '',
    'public/a.pdf': '# no title',
    'public/terms.html': '<TITLE> Terms </TITLE>',
    'docs/terms.md': '# Terms',
    'docs/plan.md': 'first\n# The plan\r\n',
    'docs/澄舟回复/reply.md': '',
  });
  expect(await listSitePages(dir)).toEqual({
    pages: ['/', '/cart', '/about'],
    docs: [
      { path: 'public/terms.html', title: 'Terms', online: 'terms.html' },
      { path: 'public/a.pdf', title: 'a.pdf', online: 'a.pdf' },
      { path: 'docs/plan.md', title: 'The plan', online: null },
    ],
  });
});

it("hands out an app's own images only, and knows the template's", async () => {
  const templates = join(import.meta.dirname, '../../packages/templates');
  const dir = await folderWith({
    'app.json': '{',
    'own.JPG': 'x',
    'a.svg': '',
    'big.png': '',
    '.env': 'KEY=1',
  });
  await copyFile(join(templates, 'mobile-expo/assets/images/icon.png'), join(dir, 'icon.png'));
  await truncate(join(dir, 'big.png'), 11 * 1024 * 1024);
  await symlink('.env', join(dir, 'secret.png'));
  const paths = ['icon.png', 'own.JPG', 'a.svg', 'big.png', 'secret.png', '../out.png', 'gone.png'];
  const { appJson, images } = await readLaunchFiles(dir, paths, await defaultIconDigests(templates));
  expect(appJson).toBeNull();
  expect(Object.entries(images).map(([path, { mime, isDefault }]) => [path, mime, isDefault])).toEqual([
    ['icon.png', 'image/png', true],
    ['own.JPG', 'image/jpeg', false],
  ]);
});
