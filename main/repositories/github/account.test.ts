import { mkdtempSync, readdirSync, readFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it, vi } from 'vitest';
import { startTestGitHost } from '../../../tests/support/stand-ins/git-host.ts';
import { testKeyring } from '../../account/session.fixture.ts';
import { GitTokenStore, useGithubAccountToken, withGithubTokenFallback } from '../token-store.ts';
import { GithubAccount } from './account.ts';

const host = await startTestGitHost();

async function startLogin() {
  const userData = mkdtempSync(join(tmpdir(), 'tova-github-'));
  const [shown, waits]: [string[], number[]] = [[], []];
  let due: (() => unknown) | undefined;
  const account = new GithubAccount({
    userData,
    secrets: testKeyring(),
    clientId: 'client',
    copyText: async (text) => shown.push(text),
    openUrl: async (url) => shown.push(url),
    after(ms, task) {
      waits.push(ms);
      due = task;
      return () => {};
    },
  });
  const code = (await account.start()).pending?.userCode ?? '';
  return { account, userData, code, shown, waits, poll: async () => due?.() };
}

it('connects an account, whose token serves only for repositories on GitHub', async () => {
  const { account, userData, code, shown, poll } = await startLogin();
  expect(shown).toEqual([code, `${host.url}/login/device`]);
  expect(await account.repos()).toEqual([]);
  await poll();
  host.github.enterCode(code, 'dana');
  await poll();
  expect(await account.state()).toEqual({ connected: true, login: 'dana', avatarUrl: expect.any(String) });
  const { name, target } = await host.makeRepository();
  expect(await account.repos()).toMatchObject([{ fullName: name, private: true, defaultBranch: 'main' }]);

  const urlOf = async (id: string) => (id === 'a' ? target.url : 'https://example.com/a/b.git');
  const store = new GitTokenStore(userData, testKeyring(), urlOf);
  const tokens = withGithubTokenFallback(store, account, urlOf);
  await tokens.set('a', 'tok_own');
  for (const file of readdirSync(userData))
    expect(readFileSync(join(userData, file), 'latin1')).not.toContain('tok_');
  expect([await tokens.get('a'), await tokens.get('b')]).toEqual(['tok_own', undefined]);
  expect(await useGithubAccountToken(store, account, 'a', target.url)).toBe(true);
  expect(await tokens.get('a')).toBe(await account.token());

  await account.disconnect();
  expect([await account.state(), readdirSync(userData)]).toEqual([
    { connected: false },
    ['git-credentials.bin'],
  ]);
});

it('asks more slowly when told to, and ends when the person refuses', async () => {
  const { account, code, waits, poll } = await startLogin();
  host.intercept((_request, response) => !!response.end('{"error":"slow_down"}'));
  await poll();
  await poll();
  host.intercept(undefined);
  await poll();
  host.github.enterCode(code, null);
  await poll();
  expect(waits).toEqual([1000, 6000, 11_000, 11_000]);
  expect(await account.state()).toEqual({ connected: false, error: 'denied' });
});

it('connects although the network fails right after the person has agreed', async () => {
  const { account, code, poll } = await startLogin();
  host.github.enterCode(code, 'dana');
  host.intercept(({ url }, response) => url === '/user' && !!response.destroy());
  await poll();
  expect(await account.state()).toMatchObject({ connected: false, pending: { userCode: code } });
  host.intercept(undefined);
  await poll();
  expect(await account.state()).toMatchObject({ connected: true, login: 'dana' });
});

it('gives up with the code when GitHub never tells whose the token is', async () => {
  const { account, code, waits, poll } = await startLogin();
  host.github.enterCode(code, 'dana');
  host.intercept(({ url }, response) => url === '/user' && !!response.writeHead(403).end());
  await poll();
  const later = Date.now() + 3_600_000;
  const clock = vi.spyOn(Date, 'now').mockReturnValue(later);
  await poll();
  clock.mockRestore();
  host.intercept(undefined);
  expect([await account.state(), waits.length]).toEqual([{ connected: false, error: 'network' }, 2]);
});

it('a cancelled login signs nobody in, though its answer was on the way', async () => {
  const { account, code, waits, poll } = await startLogin();
  host.github.enterCode(code, 'dana');
  const asking = poll();
  account.cancel();
  await asking;
  expect([await account.state(), waits]).toEqual([{ connected: false }, [1000]]);
});
