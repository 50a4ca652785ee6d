import { existsSync } from 'node:fs';
import { readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { startTestCloud } from '../../dev/cloud/control/test-cloud.fixture.ts';
import { testFolder, testKeyring, testSession } from './session.fixture.ts';
import type { AuthSession } from './session.ts';
import { type AuthTokens, readTokens } from './tokens.ts';

const { cloud, control } = await startTestCloud();

const tokensFor = async (email: string): Promise<AuthTokens> => readTokens(await control.signIn(email));
const emailOf = (session: AuthSession) => session.state().user?.email;
const linkFor = ({ accessToken, refreshToken }: AuthTokens) =>
  `velmora://auth#access_token=${accessToken}&refresh_token=${refreshToken}&email=ceo%40example.com`;
const asked = async (path: string) => (await control.requests(path)).length;

async function signedIn(email: string, options: Partial<Parameters<typeof testSession>[0]> = {}) {
  const session = await testSession({ cloudUrl: cloud.url, ...options });
  await session.setTokens(await tokensFor(email));
  return session;
}

test('a sign-in outlives a restart, unreadable on the disk, until the person signs out', async () => {
  const userData = await testFolder();
  const session = await signedIn('nina@example.com', { userData });
  const restarted = await testSession({ cloudUrl: cloud.url, userData });
  expect(restarted.state()).toEqual(session.state());
  expect(restarted.state()).toMatchObject({ user: { email: 'nina@example.com' }, llmRoute: 'cloud' });

  const file = join(userData, 'auth.bin');
  expect(await readFile(file, 'latin1')).not.toContain(await session.accessToken());
  await restarted.logout();
  expect(restarted.state().user).toBeNull();
  expect(existsSync(file)).toBe(false);
});

test('without a keyring nothing is written; a file left as text is read and encrypted', async () => {
  const userData = await testFolder();
  const file = join(userData, 'auth.bin');
  await signedIn('nina@example.com', { userData, secrets: testKeyring(false) });
  expect(existsSync(file)).toBe(false);

  await writeFile(file, JSON.stringify(await tokensFor('budi@example.com')));
  expect(emailOf(await testSession({ cloudUrl: cloud.url, userData }))).toBe('budi@example.com');
  expect(await readFile(file, 'utf8')).not.toContain('budi');
});

test('the browser page signs in the application that waits for it', async () => {
  const openUrl = vi.fn(async (_url: string) => {});
  const session = await testSession({ cloudUrl: cloud.url, openUrl });
  const changed = vi.fn();
  session.onChange(changed);
  await session.login('google');
  const [address = ''] = openUrl.mock.calls[0] ?? [];
  expect(address).toMatch(/\/auth\/desktop\?nonce=[\w-]{48}&provider=google$/);
  await fetch(address, { method: 'POST', body: new URLSearchParams({ user: 'new' }) });
  await expect.poll(() => changed).toHaveBeenCalledTimes(1);
  expect(changed.mock.calls[0]?.[0].user.id).not.toBe('');
});

test('a code, a password, and the cloud’s own words when they are wrong', async () => {
  vi.stubEnv('VELMORA_UI_LOCALE', 'id');
  const session = await testSession({ cloudUrl: cloud.url });
  await expect(session.setPassword('longer than eight')).rejects.toMatchObject({ forUser: true });
  await session.sendOtp('sari@example.com');
  await expect(session.verifyOtp('sari@example.com', 'nonsense')).rejects.toMatchObject({
    status: 400,
    forUser: true,
    message: expect.stringMatching(/^Kode ini salah/),
  });
  const [mail] = await control.mails('sari@example.com');
  await session.verifyOtp('sari@example.com', mail?.code ?? '');
  await session.setPassword('longer than eight');
  await session.logout();
  await session.loginWithPassword('sari@example.com', 'longer than eight');
  expect(emailOf(session)).toBe('sari@example.com');

  await control.answer({ path: '/api/auth/otp/send', status: 429, body: 'busy' });
  await expect(session.sendOtp('sari@example.com')).rejects.toThrow(/\(429\)$/);
  await control.answer({ path: '/api/auth/otp/send', status: 200, body: '<html>' });
  await expect(session.sendOtp('sari@example.com')).rejects.not.toHaveProperty('forUser');
  vi.unstubAllEnvs();
});

test.each([
  { ends: 30, refresh: { drop: true, times: 2 }, gives: 'the old token' },
  { ends: 30, refresh: { drop: true }, gives: 'a new token' },
  { ends: -30, refresh: { drop: true, times: 2 }, gives: 'still signed in' },
  { ends: -30, refresh: { status: 503 }, gives: 'still signed in' },
  { ends: -30, refresh: { status: 200, body: 'not JSON' }, gives: 'still signed in' },
  { ends: -30, refresh: undefined, gives: 'a new token' },
  { ends: -30, refresh: { status: 401 }, gives: 'signed out' },
])(
  'a token that ends in $ends s, refresh answered with $refresh: $gives',
  async ({ ends, refresh, gives }) => {
    const clock = { now: Date.now() };
    const userData = await testFolder();
    const session = await signedIn('nina@example.com', { userData, now: () => clock.now });
    const old = await session.accessToken();
    clock.now += 3_600_000 - ends * 1000;
    if (refresh) await control.answer({ path: '/api/auth/refresh', ...refresh });
    const changed = vi.fn();
    session.onChange(changed);

    const token = await session.accessToken().catch((error: Error) => error);
    if (gives === 'the old token') expect(token).toBe(old);
    if (gives === 'a new token') {
      expect(token).not.toBe(old);
      expect(await session.fetchMe(String(token))).toMatchObject({ email: 'nina@example.com' });
      const restarted = await testSession({ cloudUrl: cloud.url, userData });
      expect(await restarted.accessToken()).toBe(token);
    }
    if (gives === 'still signed in') expect(token).toMatchObject({ code: 'auth.cloudUnreachable' });
    if (gives === 'signed out') expect(token).toBeNull();
    expect(session.isLoggedIn()).toBe(gives !== 'signed out');
    expect(changed).toHaveBeenCalledTimes(gives === 'signed out' ? 1 : 0);
    expect(existsSync(join(userData, 'auth.bin'))).toBe(gives !== 'signed out');
  },
);

test('a refresh that ends late neither undoes a sign-out nor a new sign-in', async () => {
  const userData = await testFolder();
  const session = await signedIn('nina@example.com', { userData });
  await control.answer({ path: '/api/auth/refresh', hold: 'first' });
  const refreshes = [session.refresh(), session.refresh()];
  await expect.poll(() => asked('/api/auth/refresh')).toBe(1);
  await session.logout();
  await control.release('first');
  expect(await Promise.all(refreshes)).toEqual([null, null]);
  expect(session.isLoggedIn()).toBe(false);
  expect(existsSync(join(userData, 'auth.bin'))).toBe(false);

  for (const outcome of [{}, { status: 401 }]) {
    await session.setTokens(await tokensFor('nina@example.com'));
    await control.answer({ path: '/api/auth/refresh', hold: 'second', ...outcome });
    const late = session.refresh();
    await expect.poll(async () => (await control.requests('/api/auth/refresh')).at(-1)?.status).toBe(0);
    await session.setTokens(await tokensFor('budi@example.com'));
    await control.release('second');
    expect(await late).toBeNull();
    expect(emailOf(session)).toBe('budi@example.com');
  }
});

test('whose sign-in it is, told late, concerns only that sign-in', async () => {
  const session = await testSession({ cloudUrl: cloud.url });
  const nina = { ...(await tokensFor('nina@example.com')), email: null, userId: null };
  await control.answer({ path: '/api/me', hold: 'me' });
  const slow = session.setTokens(nina);
  await expect.poll(() => asked('/api/me')).toBe(1);
  expect(session.state().user).toEqual({ id: '', email: null });
  await session.setTokens(await tokensFor('budi@example.com'));
  await control.release('me');
  await slow;
  expect(emailOf(session)).toBe('budi@example.com');
});

test('a sign-in renewed before the cloud told whose it is still becomes known', async () => {
  const session = await testSession({ cloudUrl: cloud.url });
  const changed = vi.fn();
  session.onChange(changed);
  await control.answer({ path: '/api/me', hold: 'me' });
  const signIn = session.setTokens({ ...(await tokensFor('nina@example.com')), expiresAt: 0 });
  await session.accessToken();
  await control.release('me');
  await signIn;
  expect(changed).toHaveBeenCalledTimes(1);
  expect(changed.mock.lastCall?.[0].user).toEqual({
    id: expect.stringMatching(/./),
    email: 'nina@example.com',
  });
});

test('a link that nobody waits for signs in only the account that the person agrees to', async () => {
  const confirmAccount = vi.fn(async () => false);
  const session = await signedIn('nina@example.com', { confirmAccount });
  const budi = await tokensFor('budi@example.com');

  expect(await session.handleDeepLink(linkFor(budi))).toBe(false);
  expect(confirmAccount).toHaveBeenLastCalledWith('budi@example.com');
  expect(emailOf(session)).toBe('nina@example.com');

  confirmAccount.mockResolvedValue(true);
  expect(await session.handleDeepLink(linkFor({ ...budi, accessToken: 'refused' }))).toBe(false);
  expect(confirmAccount).toHaveBeenCalledTimes(1);
  expect(emailOf(session)).toBe('nina@example.com');

  expect(await session.handleDeepLink(linkFor(budi))).toBe(true);
  expect(emailOf(session)).toBe('budi@example.com');
  expect(await session.handleDeepLink(linkFor(await tokensFor('budi@example.com')))).toBe(true);
  expect(confirmAccount).toHaveBeenCalledTimes(2);
});

test('a link is taken unasked while a sign-in begun here waits, which ends after ten minutes', async () => {
  const confirmAccount = vi.fn(async () => false);
  const clock = { now: Date.now() };
  const session = await testSession({ cloudUrl: cloud.url, confirmAccount, now: () => clock.now });
  const link = linkFor(await tokensFor('budi@example.com'));
  await session.login();
  expect(await session.handleDeepLink(link)).toBe(true);
  expect(emailOf(session)).toBe('budi@example.com');

  await session.logout();
  await session.login();
  clock.now += 10 * 60_000;
  expect(await session.handleDeepLink(link)).toBe(false);
  expect(confirmAccount).toHaveBeenCalledTimes(1);
});
