import { mkdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { afterAll, beforeEach, expect, test, vi } from 'vitest';
import { startTestCloud } from '../../../dev/cloud/control/test-cloud.fixture.ts';
import type { GitRunResult } from '../../../shared/bridge/areas/git.ts';
import { writeFiles } from '../../projects/projects.fixture.ts';
import { readAppJson } from '../../projects/records/app-json.ts';
import { appText } from '../../settings/language.ts';
import { expoApp, openBoard } from '../board/board.fixture.ts';
import { publishText } from '../errors.ts';
import { exportErrorText } from './preparing/preflight.ts';

const { cloud, control } = await startTestCloud();
const board = await openBoard(cloud.url, (await control.signIn()).access_token);
const { bridge, outside, parts } = board;
afterAll(board.close);

const pnpmWorks = outside.pnpm;
beforeEach(() => {
  outside.pnpm = pnpmWorks;
});

async function ownApp(deployment: object = { status: 'ready', url: 'https://api.example.com' }) {
  await control.answer({ path: '/api/apps/*/publish', times: 0, status: 200, body: { deployment } });
  const project = await parts.projects.create('Tide', 'app', [], () => {});
  await writeFiles(project.dir, expoApp('1.4.0', '', { 'react-native-svg': '15' }));
  await mkdir(join(project.dir, 'node_modules', 'expo'), { recursive: true });
  return project;
}

const orders = async () =>
  (await control.requests())
    .filter(({ method, path }) => method === 'POST' && /\/(builds|updates)$/.test(path))
    .map(({ body }) => body);

test.each([
  [
    1,
    'Bundling\n\u001b[31mError: Unable to resolve module x\u001b[0m\n at y',
    'Unable to resolve module x\n at y',
  ],
  [1, 'ENOSPC: no space left', undefined],
  [null, 'SyntaxError', undefined],
])('an export that ends with %s and %j', (code, out, text) => {
  expect(exportErrorText({ code, out })).toBe(text);
});

test('a store build raises a version that was used, and remembers the code it was made from', async () => {
  const { id, dir } = await ownApp();
  const ran: string[] = [];
  outside.pnpm = async (args) => {
    ran.push(args.slice(0, 3).join(' '));
    return { code: args.includes('install') ? 1 : 0, out: '' };
  };
  await bridge.publishBuild(id, 'android');
  expect(ran).toEqual(['add buffer', 'exec expo install', 'exec expo export']);
  expect(await bridge.storeVersionNext(id)).toEqual({ current: '1.4.0', next: '1.4.1', willBump: true });

  expect(await bridge.publishBuild(id, 'ios')).toMatchObject({ build: { version_name: '1.4.1' } });
  const [android, ios] = await orders();
  expect(android).not.toHaveProperty('meta.auto_submit');
  // Saved before the upload: a turn that begins meanwhile would call the new version an edit from outside.
  const git_sha = await parts.git.headOid(dir);
  expect(ios).toMatchObject({
    meta: { auto_submit: 'testflight', api_url: 'https://api.example.com', git_sha },
  });
  expect((await bridge.publishBoard(id)).rows[1]).toMatchObject({
    status: 'building',
    version: '1.4.2',
    build: { commit: { message: 'build: version and dependency alignment' } },
    codeAhead: 0,
  });
  await bridge.publishSetVersion(id, '2.0.0');
  expect((await bridge.publishBoard(id)).rows[1]).toMatchObject({ version: '2.0.0' });
  await parts.git.saveAll(dir, 'turn: version');
  expect(await parts.git.listUncommittedFiles(dir)).toEqual([]);
});

test('no build puts online what the agent has half written', async () => {
  const { id } = await ownApp();
  outside.busy.add(id);
  for (const build of [() => bridge.publishBuild(id, 'android'), () => bridge.buildStart(id)])
    await expect(build()).rejects.toThrow(publishText('pubw.err.busy'));
  outside.busy.clear();
});

test('a test build becomes an update once a package exists, unless it is forced', async () => {
  const { id, dir } = await ownApp();
  expect((await bridge.buildStart(id)).kind).toBe('build');
  await control.forward(60_000);
  expect((await bridge.buildStart(id)).kind).toBe('update');
  expect((await bridge.buildStart(id, 'ios')).kind).toBe('build');
  expect((await bridge.buildStart(id, 'android', 'preview', true)).kind).toBe('build');
  expect(await readAppJson(dir)).toMatchObject({ expo: { version: '1.4.0' } });
  expect((await bridge.publishBoard(id)).rows).toMatchObject([{ status: 'none' }, { status: 'none' }]);
});

test('a failed trial export is an answer, and a second build meanwhile is refused', async () => {
  const { id } = await ownApp();
  let second: unknown;
  outside.pnpm = async (args) => {
    if (!args.includes('export')) return { code: 0, out: '' };
    second = await bridge.buildStart(id).catch((error: Error) => error.message);
    return { code: 1, out: 'SyntaxError: a.tsx\n> 1 | (' };
  };
  expect(await bridge.publishBuild(id, 'android')).toEqual({
    ok: false,
    code: 'preflight_failed',
    message: 'SyntaxError: a.tsx',
    detail: 'SyntaxError: a.tsx\n> 1 | (',
  });
  expect(second).toContain(appText('build.inProgress'));
  expect(outside.events.at(-1)).toMatchObject({ phase: 'failed', finished: true });
  expect(outside.reports).toEqual(['本机试打包没过:SyntaxError: a.tsx']);
  expect(await orders()).toEqual([]);
});

test('no package is built for a server that does not go online', async () => {
  const { id } = await ownApp({ status: 'failed', error: 'No route' });
  await expect(bridge.buildStart(id)).rejects.toThrow(
    appText('publish.backendFailed', { reason: 'No route' }),
  );
  expect(await orders()).toEqual([]);
});

test('nothing goes live for a build that only the owner may have', async () => {
  const project = await ownApp();
  await board.settings.update(project, { sharedFrom: 'Ann' });
  const refused = appText('err.ownerOnlyDeleteMessage');
  await expect(bridge.buildStart(project.id)).rejects.toThrow(refused);
  await expect(bridge.publishBuild(project.id, 'ios')).rejects.toThrow(refused);
  expect((await control.requests()).filter(({ method }) => method === 'POST')).toEqual([]);
});

test('a product that was brought in is built as its code says now, wherever that is asked for, and once at a time', async () => {
  const path = await board.makeFolder({
    ...expoApp('1.2.0', 'apps/tide/'),
    'package.json': '{"name":"all"}',
  });
  const { id, dir } = await board.bringIn({ origin: 'folder', path });
  await bridge.publishGenerateKey(id, false);
  const config = await readFile(join(dir, 'apps/tide/app.json'), 'utf8');
  await writeFiles(dir, { 'apps/tide/app.json': config.replace('1.2.0', '1.3.0') });
  const body = { versions: { android: '1.3.0' } };
  await control.answer({ path: '/api/apps/*/store-versions', times: 0, status: 200, body });

  const { items } = await bridge.publishCheck(id);
  expect(items.find((item) => item.id === 'android.applicationId')).toMatchObject({ status: 'pass' });
  expect(await bridge.storePackageGet(id)).toEqual({ package: 'com.tide.app' });
  expect((await bridge.publishBoard(id)).rows[0]).toMatchObject({ version: '1.3.1' });
  expect(await bridge.storeVersionNext(id)).toMatchObject({ next: '1.3.1' });

  const clicks = [bridge.publishBuild(id, 'android'), bridge.publishBuild(id, 'android')];
  await expect(Promise.all(clicks)).rejects.toThrow(appText('build.inProgress'));
  await Promise.allSettled(clicks);
  await bridge.buildStart(id, 'android', 'production', true);
  const asked = (await control.requests()).filter(
    ({ method, path }) => method === 'POST' && /builds$/.test(path),
  );
  const meta = {
    stack: 'expo',
    project_dir: 'apps/tide',
    android_package: 'com.tide.app',
    version_name: '1.3.1',
  };
  expect(asked).toMatchObject([{ body: { meta } }, { body: { meta } }]);
});

test('a new name that a pull brings is refused before the server goes live', async () => {
  const { id, dir } = await ownApp();
  const built = await bridge.publishBuild(id, 'android');
  await control.forward(60_000);
  await parts.cloud.submit(await parts.appStoreId(id), built.ok ? built.build.id : '', 'closed');
  const before = await orders();
  await parts.projects.setGit(id, { url: 'https://git.example/tide.git', branch: 'main' });
  vi.spyOn(parts, 'pullLinked').mockImplementationOnce(async () => {
    const config = await readFile(join(dir, 'app.json'), 'utf8');
    await writeFiles(dir, { 'app.json': config.replaceAll('com.tide.app', 'com.surf.app') });
    return { ok: true, message: '' } as GitRunResult;
  });
  const published = async () =>
    (await control.requests()).filter(({ path }) => path.endsWith('/publish')).length;
  const live = await published();
  expect(await bridge.publishBuild(id, 'android')).toMatchObject({ finding: 'android.applicationId' });
  expect([await published(), await orders()]).toEqual([live, before]);
});
