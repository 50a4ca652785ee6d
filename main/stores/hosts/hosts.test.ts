import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, describe, expect, test, vi } from 'vitest';
import { type PushBackendRequest, providerNames } from '../../../shared/records/publishing/push-key.ts';
import { backend, startHosts } from '../../../tests/support/stand-ins/hosts.ts';
import { writeFiles } from '../../projects/projects.fixture.ts';
import { replaceServiceHosts } from '../../settings/service-hosts.ts';
import { pushText } from '../push/messages/push-messages.ts';
import { mergeApnsTopics } from './apns-topics.ts';
import { BackendTokenStore } from './backend-tokens.ts';
import { pushToOwnHost } from './own-host.ts';

const folder = await mkdtemp(join(tmpdir(), 'tova-hosts-'));
afterAll(() => rm(folder, { recursive: true }));
const { accounts, addresses } = await startHosts();
replaceServiceHosts(addresses);

const noKeyring = () => Promise.reject(new Error('No keyring'));
const tokens = new BackendTokenStore(folder, {
  available: async () => false,
  encrypt: noKeyring,
  decrypt: noKeyring,
});
const variables = { SHOP_APNS_KEY_P8: 'key', SHOP_APNS_TOPIC: 'com.shop.new' };
const repo = 'acme/shop-api';
const sleep = vi.fn(async () => {});

function push(request: Omit<PushBackendRequest, 'projectId'>, projectDir = folder) {
  sleep.mockClear();
  const search = { repo: 'Acme/Shop-Api', prefix: 'SHOP_' };
  return pushToOwnHost({ projectId: 'shop', ...request }, { tokens, projectDir, search, variables, sleep });
}

test.each([
  ['APNS_TOPIC', 'new', { APNS_TOPIC: 'old, new,' }, 'new,old'],
  ['MY_APNS_TOPIC', '', { MY_APNS_TOPIC: 'old' }, 'old'],
  ['ORVI_APP_APNS_TOPIC', 'new', { DRENNEL_APNS_TOPIC: 'a', ORVI_APP_APNS_TOPIC: 'b' }, 'new,b,a'],
  ['XAPNS_TOPIC', 'new', { XAPNS_TOPIC: 'old' }, 'new'],
  ['APNS_TOPIC_2', 'new', { APNS_TOPIC_2: 'old' }, 'new'],
])('%s set to "%s" over %j', (name, value, current, expected) => {
  expect(mergeApnsTopics({ [name]: value }, current)).toEqual({ [name]: expected });
});

test.each([
  [{ 'vercel.json': '', 'apps/api/railway.toml': '' }, 'railway'],
  [{ 'server/.vercel/project.json': '' }, 'vercel'],
  [{ 'docs/railway.json': '' }, null],
])('asks for a token of the host that %j points to', async (files, provider) => {
  const project = await writeFiles(await mkdtemp(join(folder, 'project-')), files);
  for (const one of ['railway', 'vercel'] as const) await tokens.set(one, null);
  expect(await push({}, project)).toEqual({ status: 'needToken', provider });
});

describe.each(['railway', 'vercel'] as const)('at %s', (provider) => {
  const asked = { provider, token: ' good ' };

  test('the best fit gets the key, keeps all it had, and is deployed again', async () => {
    const had = { DATABASE_URL: 'kept', SHOP_APNS_TOPIC: 'com.shop.old,com.shop.new' };
    const best = backend('api', { repo, teamId: 'team 1', variables: had });
    const others = [backend('shop-api-web', { repo }), backend('blog')];
    accounts[provider] = [...others, best];
    expect(await push(asked)).toEqual({ status: 'written', provider, service: 'api' });
    expect(best.variables).toEqual({
      ...variables,
      DATABASE_URL: 'kept',
      SHOP_APNS_TOPIC: 'com.shop.new,com.shop.old',
    });
    expect(best.deployments).toHaveLength(2);
    expect(others.map((one) => one.variables)).toEqual([{}, {}]);
    expect(await push({ provider })).toMatchObject({ status: 'written' });
  });

  test('equal fits are offered, and no fit is told', async () => {
    accounts[provider] = [backend('one', { repo }), backend('shop-api'), backend('two', { repo })];
    const offered = await push(asked);
    expect(offered).toMatchObject({ status: 'choose', options: [{ label: 'one' }, { label: 'two' }] });
    const choice = offered.status === 'choose' ? offered.options[1] : undefined;
    expect(await push({ provider, choice })).toMatchObject({ service: 'two' });

    accounts[provider] = [backend('blog')];
    const error = pushText('noService', { provider: providerNames[provider] });
    expect(await push(asked)).toEqual({ status: 'failed', provider, error });
  });

  test.each(['wrong-secret', 'read-secret', 'half\nsecret'])('the token %j is forgotten', async (token) => {
    accounts[provider] = [backend('api', { repo })];
    const outcome = await push({ provider, token });
    expect(outcome).toEqual({ status: 'needToken', provider, error: expect.not.stringContaining('secret') });
    expect(await push({ provider })).toEqual({ status: 'needToken', provider });
  });

  test("nothing is written over topics that can't be read", async () => {
    const api = backend('api', { repo, unreadable: true, variables: { SHOP_APNS_TOPIC: 'old' } });
    accounts[provider] = [api];
    await expect(push(asked)).rejects.toThrow(/SHOP_APNS_TOPIC/);
    expect([api.variables, api.deployments]).toEqual([{ SHOP_APNS_TOPIC: 'old' }, [0]]);
  });

  test('a deployment that fails is told, one without news counts as done', async () => {
    accounts[provider] = [backend('api', { repo, ending: 'failure' })];
    const said = pushText('redeployFailed', { label: 'api', provider: providerNames[provider] });
    await expect(push(asked)).rejects.toThrow(said);
    accounts[provider] = [backend('api', { repo, ending: 'never' })];
    expect([(await push(asked)).status, sleep.mock.calls.length]).toEqual(['written', 30]);
  });

  test('a connection that is lost while the deployment runs makes no failure of it', async () => {
    accounts[provider] = [backend('api', { repo })];
    sleep.mockImplementationOnce(async () => {
      vi.spyOn(globalThis, 'fetch').mockRejectedValueOnce(new TypeError('offline'));
    });
    expect([(await push(asked)).status, sleep.mock.calls.length]).toEqual(['written', 2]);
  });
});

test('a project that Vercel has never deployed keeps the variables for its first deployment', async () => {
  accounts.vercel = [backend('api', { repo, deployments: [] })];
  await expect(push({ provider: 'vercel', token: 'good' })).rejects.toThrow(pushText('host.neverDeployed'));
  expect(accounts.vercel[0]?.variables).toEqual(variables);
});
