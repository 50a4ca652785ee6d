import { mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { controlCloud } from './control/client.ts';
import { type RunningCloud, startCloud } from './server.ts';

let stateFolder: string;
let cloud: RunningCloud;
let control: ReturnType<typeof controlCloud>;

beforeEach(async () => {
  stateFolder = await mkdtemp(join(tmpdir(), 'local-cloud-'));
  await restart();
});

afterEach(async () => {
  await cloud.close();
  await rm(stateFolder, { recursive: true });
});

async function restart() {
  await cloud?.close();
  cloud = await startCloud({ stateFolder, port: 0 });
  control = controlCloud(cloud.url);
}

const bearer = (token: string) => ({ authorization: `Bearer ${token}` });
const get = (path: string, token?: string) =>
  fetch(cloud.url + path, { headers: token ? bearer(token) : {} });
const send = (method: string, path: string, body: object, headers: Record<string, string> = {}) =>
  fetch(cloud.url + path, {
    method,
    headers: { 'content-type': 'application/json', ...headers },
    body: JSON.stringify(body),
  });

test('one click on the page signs the waiting application in, once', async () => {
  const nonce = 'n'.repeat(48);
  const poll = () => get(`/api/auth/desktop-login?nonce=${nonce}`);
  const page = await (await get(`/auth/desktop?nonce=${nonce}&provider=google`)).text();
  const [, user] = /name="user" value="([^"]+)"/.exec(page) ?? [];
  expect((await poll()).status).toBe(404);

  const done = await fetch(`${cloud.url}/auth/desktop?nonce=${nonce}`, {
    method: 'POST',
    body: new URLSearchParams({ user: user ?? '' }),
  });
  const shown = await done.text();
  const code = /TOVA1\.([\w-]+)/.exec(shown)?.[1] ?? '';
  expect(JSON.parse(Buffer.from(code, 'base64url').toString())).toMatchObject({
    m: expect.stringContaining('@'),
  });
  expect(shown).toContain('velmora://auth#access_token=');

  const tokens = await (await poll()).json();
  expect((await poll()).status).toBe(404);
  const me = await (await get('/api/me', tokens.access_token)).json();
  expect(me).toMatchObject({ id: tokens.user.id, email: tokens.user.email, avatar_custom: false });
  expect((await fetch(me.avatar_url)).headers.get('content-type')).toBe('image/svg+xml');
});

test('tokens grow old, outlive a restart, and a replaced one is good for a last minute', async () => {
  const first = await control.signIn();
  const refresh = (token: string) => send('POST', '/api/auth/refresh', { refresh_token: token });
  await restart();
  expect((await get('/api/me', first.access_token)).status).toBe(200);

  await control.forward(61 * 60_000);
  expect((await get('/api/me', first.access_token)).status).toBe(401);
  const second = await (await refresh(first.refresh_token)).json();
  expect((await get('/api/me', second.access_token)).status).toBe(200);
  expect((await refresh(first.refresh_token)).status).toBe(200);
  await control.forward(61_000);
  expect((await refresh(first.refresh_token)).status).toBe(401);
  expect((await refresh(second.refresh_token)).status).toBe(200);
  await control.forward(31 * 24 * 60 * 60_000);
  expect((await refresh(second.refresh_token)).status).toBe(401);
});

test('codes work once, passwords are checked, and refusals speak the language of the asking side', async () => {
  const email = 'sari@example.com';
  const { access_token } = await control.signIn(email);
  const [mail] = await control.mails(email);
  const again = await send(
    'POST',
    '/api/auth/otp/verify',
    { email, token: mail?.code },
    { 'accept-language': 'id-ID' },
  );
  expect(again.status).toBe(400);
  expect((await again.json()).error.message).toContain('Kode ini salah');

  await send('POST', '/api/auth/password/set', { password: 'harbour-light' }, bearer(access_token));
  const login = (password: string) => send('POST', '/api/auth/password/login', { email, password });
  expect((await login('harbour-light')).status).toBe(200);
  expect((await login('harbour-night')).status).toBe(400);
});

test('pages of other sites can neither sign in, steer nor stop the cloud', async () => {
  const foreign = { origin: 'https://example.com' };
  expect((await send('POST', '/auth/desktop?nonce=abcdefghijklmnop', { user: 'new' }, foreign)).status).toBe(
    403,
  );
  expect((await send('POST', '/dev/end-sessions', {}, foreign)).status).toBe(403);
  expect((await get('//')).status).toBe(404);
});

test.each([
  ['accounts', 'null'],
  ['accounts', '{"users":null}'],
  ['accounts', '{"users":[{"id":"1"}]}'],
  ['apps', '{"apps":[{"owner":"1","app":{"id":"1","name":"a","slug":"a"},"env":{"A":null}}]}'],
  ['usage', '{"calls":[null]}'],
  ['telemetry', '{"events":7}'],
])('%s.json holding %s is set aside, and the cloud works', async (name, text) => {
  await writeFile(join(stateFolder, `${name}.json`), text);
  await restart();
  const { access_token } = await control.signIn();
  for (const path of ['/api/me', '/api/apps', '/api/usage']) {
    expect((await get(path, access_token)).status, path).toBe(200);
  }
  const aside = (await readdir(stateFolder)).find((file) => file.startsWith(`${name}.json.damaged`));
  expect(await readFile(join(stateFolder, aside ?? ''), 'utf8')).toBe(text);
});

test('apps: a free address is found, variables never show their values, others see nothing', async () => {
  const { access_token } = await control.signIn();
  const ask = async (method: string, path: string, body: object) =>
    (await send(method, path, body, bearer(access_token))).json();
  const fields = { name: 'Kiln Street', slug: 'kiln', mode: 'web', targets: ['pc'], local_project_id: 'p1' };
  const { app } = await ask('POST', '/api/apps', fields);
  expect((await ask('POST', '/api/apps', { ...fields, slug_auto: true })).app.slug).toBe('kiln-2');
  expect((await ask('POST', '/api/apps', fields)).error.message).toContain('taken');

  await ask('PUT', `/api/apps/${app.id}/env`, { vars: { VITE_NAME: 'Kiln', SECRET: 'clay' } });
  const detail = await (await get(`/api/apps/${app.id}`, access_token)).text();
  expect(JSON.parse(detail).env).toMatchObject([
    { key: 'VITE_NAME', scope: 'client' },
    { key: 'SECRET', scope: 'server' },
  ]);
  expect(detail).not.toContain('clay');
  expect(await ask('POST', `/api/apps/${app.id}/env/values`, {})).toEqual({
    values: { VITE_NAME: 'Kiln', SECRET: 'clay' },
  });

  await restart();
  expect((await get(`/api/apps/${app.id}`, access_token)).status).toBe(200);
  const other = await control.signIn('other@example.com');
  expect((await get(`/api/apps/${app.id}`, other.access_token)).status).toBe(404);
});

test('a planned answer comes once, a held one when it is released, and both are remembered', async () => {
  await control.answer({ path: '/api/desktop/*', status: 503 });
  await control.answer({ path: '/api/desktop/*', hold: 'slow' });
  expect((await get('/api/desktop/min-version')).status).toBe(503);
  const held = get('/api/desktop/min-version');
  await control.release('slow');
  expect((await held).status).toBe(200);
  const seen = await control.requests('/api/desktop/min-version');
  expect(seen.map(({ status }) => status)).toEqual([503, 200]);
});

test('pages are read as text, but none inside the own network', async () => {
  const { access_token } = await control.signIn();
  const read = (url: string) => send('POST', '/api/tools/fetch', { url }, bearer(access_token));
  for (const url of [cloud.url, 'http://[::ffff:127.0.0.1]/', 'http://localhost:1/', 'file:///etc/hosts']) {
    expect((await read(url)).status, url).toBe(400);
  }
  await control.settings({ fetchPrivatePages: true });
  expect(await (await read(`${cloud.url}/auth/desktop`)).json()).toMatchObject({
    title: 'Sign in · Tova',
    content: expect.stringContaining('# One click, and back to Tova.'),
  });
});
