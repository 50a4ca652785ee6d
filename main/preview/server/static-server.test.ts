import { randomBytes } from 'node:crypto';
import { mkdir, mkdtemp, rm, symlink, writeFile } from 'node:fs/promises';
import { get, type OutgoingHttpHeaders, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { text } from 'node:stream/consumers';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { writeZip } from '../../../common/archives/write-zip.ts';
import { serveFolder } from './static-server.ts';

let folder: string;
let server: Server;
beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'tova-static-'));
  const files = [
    'secret.txt',
    'site/index.html',
    'site/about.html',
    'site/docs/index.html',
    'site/你好 1.txt',
    'site/.env.local',
    'site/.git/config',
    'site/.velmora/chat.json',
    'site/.well-known/app.json',
    'site/upload.jks',
    'site/orders.sql',
    'site/menu.sqlite',
  ];
  for (const file of files) {
    await mkdir(dirname(join(folder, file)), { recursive: true });
    await writeFile(join(folder, file), file);
  }
  await writeFile(join(folder, 'site/about.html'), '<a href="menu.sqlite">');
  const copy = writeZip([
    ['photo.jpg', randomBytes(200_000)],
    ['.env', 'A=b'],
  ]);
  await writeFile(join(folder, 'site/copy.zip'), copy);
  await symlink('..', join(folder, 'site/up'));
  await symlink('.env.local', join(folder, 'site/notes.txt'));
  server = await serveFolder(join(folder, 'site'), 0, () => {});
});
afterAll(async () => {
  server.close();
  await rm(folder, { recursive: true, force: true });
});

/** Sends the path as it stands; `fetch` would tidy it up. */
async function ask(path: string, headers?: OutgoingHttpHeaders) {
  const { port } = server.address() as AddressInfo;
  const { promise, resolve, reject } = Promise.withResolvers<[number | undefined, string]>();
  get({ port, path, headers }, async (answer) => resolve([answer.statusCode, await text(answer)])).on(
    'error',
    reject,
  );
  return promise;
}

test.each([
  ['/', 200, 'site/index.html'],
  ['/about?from=home', 200, '<a href="menu.sqlite">'],
  ['/docs', 200, 'site/docs/index.html'],
  ['/%E4%BD%A0%E5%A5%BD%201.txt', 200, 'site/你好 1.txt'],
  ['/.well-known/app.json', 200, 'site/.well-known/app.json'],
  ['/missing', 404, 'Not found'],
  ['/.env.local', 404, 'Not found'],
  ['/docs/..%2f%2eenv.local', 404, 'Not found'],
  ['/notes.txt', 404, 'Not found'],
  ['/up/secret.txt', 404, 'Not found'],
  ['/up/site/about', 200, '<a href="menu.sqlite">'],
  ['/upload.jks', 404, 'Not found'],
  ['/orders.sql', 404, 'Not found'],
  ['/menu.sqlite', 200, 'site/menu.sqlite'],
  ['/copy.zip', 404, 'Not found'],
  ['/.git/config', 404, 'Not found'],
  ['/.velmora/chat.json', 404, 'Not found'],
  ['/../secret.txt', 403, ''],
  ['/..%2fsecret.txt', 403, ''],
  ['/%E4%', 400, ''],
  ['/%00', 400, ''],
])('%s gives %i', async (path, status, body) => {
  expect(await ask(path)).toEqual([status, body]);
});

test('a site is read under the names of this computer, with all the cookies that it keeps', async () => {
  expect(await ask('/', { host: 'example.com' })).toEqual([403, '']);
  expect(await ask('/', { cookie: 'x'.repeat(700_000) })).toEqual([200, 'site/index.html']);
});
