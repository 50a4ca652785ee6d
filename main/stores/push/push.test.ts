import { mkdtemp, readdir, readFile, rm } from 'node:fs/promises';
import { createServer } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { openRepository } from 'es-git';
import { afterAll, expect, test, vi } from 'vitest';
import type { SecretStore } from '../../../common/files/writing/secret-file.ts';
import { startTestCloud } from '../../../dev/cloud/control/test-cloud.fixture.ts';
import { listen } from '../../../dev/cloud/http/listen.ts';
import { hostAddresses } from '../../../dev/hosts/addresses.ts';
import { backendsOfOwnApps } from '../../../dev/hosts/backends.ts';
import { hostsServer } from '../../../dev/hosts/server.ts';
import { Apple } from '../../../dev/stores/apple/apple.ts';
import { pushService } from '../../../dev/stores/apple/push-service.ts';
import { makeP8Pair, team } from '../../../dev/stores/apple/team.ts';
import { openDoor } from '../../../dev/stores/open-door.ts';
import { writeFiles } from '../../projects/projects.fixture.ts';
import { expoApp, openBoard } from '../../publishing/board/board.fixture.ts';
import { publishText } from '../../publishing/errors.ts';
import { replaceServiceHosts } from '../../settings/service-hosts.ts';
import { PushKeyStore } from './key-store.ts';
import { pushText } from './messages/push-messages.ts';
import { registerPushKeyHandlers } from './operations.ts';
import { findApnsEnvPrefix, usesPush } from './push-usage.ts';
import { testApnsKey } from './test-apns-key.ts';
import { originSlug } from './write-to-backend.ts';

const keyring = (mask: number | null): SecretStore => ({
  available: async () => mask !== null,
  encrypt: async (text) => Buffer.from(text).map((byte) => byte ^ (mask ?? 0)),
  decrypt: async (bytes) => Buffer.from(bytes.map((byte) => byte ^ (mask ?? 0))).toString(),
});

const folder = await mkdtemp(join(tmpdir(), 'tova-push-'));
const { cloud, control, stateFolder } = await startTestCloud();
const apple = new Apple(stateFolder);
const door = await openDoor(async () => pushService(apple));
const applePush = `http://127.0.0.1:${door.port}`;
const hosts = await openDoor(async () => hostsServer(backendsOfOwnApps(stateFolder)));
replaceServiceHosts({ applePush, ...hostAddresses(`http://127.0.0.1:${hosts.port}`) });
const board = await openBoard(cloud.url, (await control.signIn()).access_token);
const { bridge, outside, makeFolder } = board;
const copied: string[] = [];
registerPushKeyHandlers({
  ...board.parts,
  userData: folder,
  secrets: keyring(0xff),
  clipboard: { writeText: async (text) => void copied.push(text) },
  sleep: async () => {},
  sites: { inWindow: () => Promise.reject(new Error('No window')) },
});
afterAll(async () => {
  door.close();
  hosts.close();
  await board.close();
  await rm(folder, { recursive: true });
});

const { id: keyId } = await apple.keys.add('push', 'Push');
const key = { keyId, teamId: team.id, p8: (await apple.keys.handOut(keyId)) ?? '' };

async function pushingApp(more = {}) {
  const files = { ...expoApp('1.0.0', '', { 'expo-notifications': '1' }), ...more };
  return (await board.bringIn({ origin: 'folder', path: await makeFolder(files) })).id;
}

test.each([
  [{ 'package.json': '{"dependencies":{"react-native-notifications":"5"}}' }, true],
  [{ 'app.json': '{"expo":{"plugins":["a",["expo-notifications",{}]]}}' }, true],
  [{ 'package.json': '{"devDependencies":{"expo-notifications":"1"}}', 'app.json': '{' }, false],
])('%j uses push: %s', async (files, expected) => {
  expect(await usesPush(await makeFolder(files))).toBe(expected);
});

test.each([
  [{ 'a/b/deep.ts': 'DEEP_APNS_KEY_P8', 'z/.env.example': 'MY_APP_APNS_KEY_P8=' }, 'MY_APP_'],
  [{ '.github/deploy.yml': 'secrets.APNS_KEY_P8' }, ''],
  [
    {
      'dist/a.js': 'APNS_KEY_P8',
      '.cache/a.js': 'APNS_KEY_P8',
      'a.txt': 'APNS_KEY_P8',
      'a.py': 'APNS_KEY_P8_OLD',
    },
    null,
  ],
])('the prefix in %j is %j', async (files, expected) => {
  expect(await findApnsEnvPrefix(await makeFolder(files))).toBe(expected);
});

test.each([
  ['https://example.com/acme/shop.git', 'acme/shop'],
  ['git@example.com:acme/shop.js', 'acme/shop.js'],
  ['https://name:secret@example.com:8443/group/acme/shop/', 'acme/shop'],
  ['https://name:secret@example.com/shop.git', null],
])('the repository at %s is %s', (url, slug) => {
  expect(originSlug(url)).toBe(slug);
});

test.each([
  ['its own key', {}, 'com.tide.app', 'ok'],
  ['another private key', { p8: makeP8Pair().privateKey }, 'com.tide.app', 'wrong_key'],
  ['another team', { teamId: 'OTHERTEAM1' }, 'com.tide.app', 'wrong_key'],
  ['no key at all', { p8: 'nothing' }, 'com.tide.app', 'wrong_key'],
  ['an unknown topic', {}, 'tide', 'wrong_topic'],
])('the push service on %s', async (_name, changed, topic, expected) => {
  expect(await testApnsKey({ ...key, ...changed }, topic, 60_000)).toBe(expected);
});

test('a push service that is silent or gone is a matter of the network', async ({ onTestFinished }) => {
  onTestFinished(() => replaceServiceHosts({ applePush }));
  const silent = createServer((socket) => socket.resume().on('error', () => {}));
  replaceServiceHosts({ applePush: `http://127.0.0.1:${await listen(silent, 0)}` });
  expect(await testApnsKey(key, 'com.tide.app', 100)).toBe('network');
  silent.close();
  expect(await testApnsKey(key, 'com.tide.app', 120_000)).toBe('network');
});

test("a key file that can't be read is never written over", async () => {
  const userData = await mkdtemp(join(folder, 'user-'));
  await new PushKeyStore(userData, keyring(0xff)).savePushKey('tide', key);
  const path = join(userData, 'ios-push-keys.bin');
  const before = await readFile(path);

  const locked = new PushKeyStore(userData, keyring(null));
  await locked.savePushKey('other', key);
  expect(await locked.keyOf('other')).toMatchObject(key);
  expect(await readFile(path)).toEqual(before);

  await new PushKeyStore(userData, keyring(0xaa)).savePushKey('other', key);
  const [, aside = ''] = (await readdir(userData)).sort();
  expect(await readFile(join(userData, aside))).toEqual(before);
});

test("a key that can't be written stays at hand, says so, and is written with the next change", async () => {
  const userData = await mkdtemp(join(folder, 'user-'));
  const secrets = keyring(0xff);
  const store = new PushKeyStore(userData, secrets);
  const afterRestart = () => new PushKeyStore(userData, keyring(0xff)).keyOf('tide');
  vi.spyOn(secrets, 'encrypt').mockRejectedValueOnce(new Error('No room'));
  await store.savePushKey('tide', key);
  expect([store.unsaved, await store.privateTextOf(keyId)]).toEqual([true, key.p8]);
  await store.note('tide', key, { check: 'ok' });
  expect([store.unsaved, await afterRestart()]).toMatchObject([false, key]);

  // The keyring goes away between reading and writing.
  vi.spyOn(secrets, 'available').mockResolvedValueOnce(true).mockResolvedValue(false);
  await store.savePushKey('other', key);
  expect([store.unsaved, await afterRestart()]).toMatchObject([true, key]);
});

test('a file picked by hand is checked, tested, copied and removed, and never shown', async () => {
  const id = await pushingApp();
  expect((await bridge.iosPushState(id)).envNames.topic).toBe('APNS_TOPIC');
  const { dir } = await board.parts.projects.require(id);
  await writeFiles(dir, { 'server/push.py': 'os.environ["TIDE_APNS_KEY_P8"]' });
  const good = `authkey_${keyId.toLowerCase()}.p8`;
  const files = await writeFiles(folder, {
    [good]: key.p8,
    'key.p8': key.p8,
    'AuthKey_AAAAAAAAAA.p8': 'text',
  });
  const pick = (name: string, teamId = 'otherteam1') => {
    outside.chosenFile = name && join(files, name);
    return bridge.iosPushPick(id, teamId);
  };
  expect(await pick(good, 'TOOSHORT1')).toEqual({ error: 'badTeam' });
  for (const name of ['key.p8', 'AuthKey_AAAAAAAAAA.p8'])
    expect(await pick(name)).toEqual({ error: 'badFile' });
  expect(await pick('')).toMatchObject({
    state: { uses: true, key: null, envNames: { topic: 'TIDE_APNS_TOPIC' } },
  });
  expect(await bridge.iosPushBackend({ projectId: id })).toEqual({
    status: 'failed',
    error: pushText('noKey'),
  });

  expect(await pick(good)).toMatchObject({ state: { key: { keyId, fileName: good, check: 'wrong_key' } } });
  const state = await bridge.iosPushVerify(id, ` ${team.id.toLowerCase()} `);
  expect(state.key).toMatchObject({ teamId: team.id, check: 'ok' });
  expect(JSON.stringify(state)).not.toContain('PRIVATE');
  for (const what of ['p8', 'topic'] as const) await bridge.iosPushCopy(id, what);
  expect(copied).toEqual([key.p8, 'com.tide.app']);
  expect((await bridge.iosPushRemove(id)).key).toBeNull();
  expect(await bridge.iosPushCopy(id, 'p8')).toBe(false);
});

test("the cloud's key goes to the backend that the cloud runs; a key that replaces it hasn't", async () => {
  const projectId = await pushingApp();
  await control.settings({ managesBackends: true, storeTaskMs: 600_000 });
  expect(await bridge.iosPushAuto(projectId)).toEqual({ status: 'pending', error: null, teamId: null });
  await control.forward(600_000);
  expect(await bridge.iosPushAuto(projectId)).toMatchObject({ state: { key: { check: 'ok' } } });
  expect(await bridge.iosPushBackend({ projectId })).toMatchObject({ status: 'pending' });
  await control.settings({ storeTaskMs: 0 });
  expect(await bridge.iosPushBackend({ projectId })).toMatchObject({
    state: { key: { backend: { provider: 'railway' } } },
  });

  const { app } = (await board.parts.ensureCloudApp(projectId)).detail;
  const path = `/api/apps/${app.id}/backend-env`;
  expect(JSON.stringify(await control.requests(path))).not.toMatch(/p8":/i);
  await control.answer({ path, hold: 'write' });
  const writing = bridge.iosPushBackend({ projectId, force: true });
  await expect.poll(() => control.requests(path)).toHaveLength(3);
  await bridge.iosPushAuto(projectId);
  await control.release('write');
  expect(await writing).toEqual({ status: 'failed', error: pushText('keyChanged') });
  expect((await bridge.iosPushState(projectId)).key?.backend).toBeNull();
});

test("a backend of the person's own is found by the project's repository", async () => {
  const projectId = await pushingApp({ 'vercel.json': '{}' });
  const { dir } = await board.parts.projects.require(projectId);
  (await openRepository(dir)).createRemote('origin', 'https://example.com/acme/shop.git');
  await control.settings({ managesBackends: false, storeTaskMs: 0 });
  await bridge.iosPushAuto(projectId);
  expect(await bridge.iosPushBackend({ projectId })).toEqual({ status: 'needToken', provider: 'vercel' });
  expect(await bridge.iosPushBackend({ projectId, provider: 'vercel', token: 'good' })).toMatchObject({
    state: { key: { backend: { provider: 'vercel', service: 'shop (local stand-in)' } } },
  });
  // The token is asked for once, also where no file points to the host.
  await rm(join(dir, 'vercel.json'));
  expect(await bridge.iosPushBackend({ projectId, force: true })).toMatchObject({ status: 'done' });
});

test('no server goes live with what the agent has half written', async ({ onTestFinished }) => {
  const { id } = await board.parts.projects.create('Reef', 'app', [], () => {});
  await bridge.iosPushAuto(id);
  outside.busy.add(id);
  onTestFinished(() => void outside.busy.delete(id));
  expect(await bridge.iosPushBackend({ projectId: id })).toEqual({
    status: 'failed',
    error: publishText('pubw.err.busy'),
  });
});
