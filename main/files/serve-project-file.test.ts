import { mkdtemp, symlink } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { replaceFile } from '../../common/files/writing/replace-file.ts';
import type { WebRequest } from '../../desktop/windows.ts';
import { projectFileOrigin } from '../../shared/products/project-file.ts';
import { serveProjectFile } from './serve-project-file.ts';

const at = (path: string) => `${projectFileOrigin}/p/${path}`;
const icon = 'shop/assets%20x/icon.png';

test.each<[string, string, Partial<WebRequest>, boolean]>([
  ['the window', icon, { frame: 'top' }, true],
  ['a new frame', icon, { kind: 'Document', from: '' }, true],
  ['a page of the project', icon, {}, true],
  ['a page of another project', icon, { from: at('blog/index.html') }, false],
  ['a preview that goes there', icon, { kind: 'Document', from: 'http://localhost:3000/p/shop/a' }, false],
  ['a secret', 'shop/%2Eenv.local', {}, false],
  ['a way out', 'shop/..%2Foutside.txt', {}, false],
  ['a link that leads out', 'shop/link.txt', {}, false],
  ['a broken address', 'shop/%E0', {}, false],
  ['an unknown project', 'blog/index.html', { frame: 'top' }, false],
])('%s', async (_case, path, asker, served) => {
  const folder = await mkdtemp(join(tmpdir(), 'served-'));
  const file = join(folder, 'shop', 'assets x', 'icon.png');
  await replaceFile(file, 'picture');
  await replaceFile(join(folder, 'outside.txt'), 'private');
  await symlink(join(folder, 'outside.txt'), join(folder, 'shop', 'link.txt'));
  const answer = await serveProjectFile(
    {
      method: 'GET',
      url: at(path),
      headers: {},
      kind: 'Fetch',
      frame: 'child',
      from: at('shop/a.html'),
      ...asker,
    },
    async (id) => (id === 'shop' ? join(folder, id) : undefined),
  );
  expect(answer).toMatchObject(served ? { body: { file } } : { status: 404 });
});
