import { expect, test } from 'vitest';
import { startTestCloud } from '../../dev/cloud/control/test-cloud.fixture.ts';
import { testSession } from '../account/session.fixture.ts';
import { readTokens } from '../account/tokens.ts';
import { createCloudClient } from './client.ts';

const { cloud, control } = await startTestCloud();

async function makeClient(email?: string) {
  const session = await testSession({ cloudUrl: cloud.url });
  if (email) await session.setTokens(readTokens(await control.signIn(email)));
  return { session, client: createCloudClient({ session, version: '1.2.3' }) };
}
const asked = async (path: string) => (await control.requests(path)).length;

test.each([
  [
    { status: 409, body: { error: 'Newer copy', code: 'sync_conflict', data: { rev: 3 } } },
    'Newer copy',
    true,
  ],
  [{ status: 403, body: { error: { message: 'Not yours' } } }, 'Not yours', true],
  [{ status: 418, body: 'teapot' }, 'Cloud returned 418', true],
  [{ status: 502, body: '<html>' }, /^The cloud is having trouble \(502\)/, true],
  [{ status: 500, body: { error: 'stack trace' } }, 'stack trace', false],
  [{ status: 200, body: { llm: { input: 1 } } }, /^The cloud is having trouble/, true],
  [{ drop: true }, /^Can't reach the cloud/, true],
])('a failed call answered with %j', async (plan, message, forUser) => {
  const { client } = await makeClient('nina@example.com');
  await control.answer({ path: '/api/usage', ...plan });
  const error = await client.usage().catch((reason: unknown) => reason);
  expect(error).toMatchObject({ message: expect.stringMatching(message), forUser });
  if (message === 'Newer copy') expect(error).toMatchObject({ code: 'sync_conflict', data: { rev: 3 } });
});

type Client = Awaited<ReturnType<typeof makeClient>>['client'];
const noDraft = {
  listing: { title: '', screenshots: [] },
  content: { ads: 'unknown', assumed: [] },
  markets: { test: [], production: [] },
  testers: [],
};
test.for<[string, object, (cloud: Client) => Promise<unknown>, object]>([
  [
    'release-workflow',
    { workflow: { revision: 1 } },
    (cloud) => cloud.releaseWorkflow('a1'),
    { workflow: { draft: noDraft, assets: [], blockers: [], play: { tracks: [] } } },
  ],
  [
    'release-workflow',
    { workflow: { revision: 1, draft: { listing: { title: 'Boat' }, markets: null }, requirements: null } },
    (cloud) => cloud.releaseWorkflow('a1'),
    { workflow: { draft: { ...noDraft, listing: { title: 'Boat', screenshots: [] } }, requirements: null } },
  ],
  [
    'release-workflow',
    { revision: 2, draft: { testers: ['ida@example.com'] } },
    (cloud) => cloud.saveReleaseDraft('a1', {}, 1),
    { revision: 2, draft: { ...noDraft, testers: ['ida@example.com'] } },
  ],
  [
    'appstore',
    { appstore: { stage: 'draft', privacy: { collects: true } } },
    (cloud) => cloud.appStoreState('a1'),
    {
      appstore: { blockers: [], builds: [], assets: [], extras: {}, privacy: { collects: true, items: [] } },
    },
  ],
  ['', { app: { id: 'a1' } }, (cloud) => cloud.getApp('a1'), { app: { id: 'a1' }, deployments: [], env: [] }],
  [
    'analytics',
    { visitors: 3 },
    (cloud) => cloud.analytics('a1', 7),
    { visitors: 3, platforms: [], countries: [] },
  ],
  [
    'testflight-testers',
    { testers: [], added: ['ida@example.com'] },
    (cloud) => cloud.addTesters('a1', 'ida@example.com'),
    { added: ['ida@example.com'], invited: [], skipped: [], bad: [], mailed: 0 },
  ],
  [
    'release-workflow',
    { workflow: { revision: 1, play: { tracks: [{ releases: [{ versionCodes: ['57'] }, {}] }] } } },
    (cloud) => cloud.releaseWorkflow('a1'),
    { workflow: { play: { tracks: [{ releases: [{ versionCodes: [57] }, { versionCodes: [] }] }] } } },
  ],
  [
    'builds',
    { builds: [{ created_at: '', version_code: '57' }, { created_at: '' }] },
    (cloud) => cloud.listBuilds('a1'),
    { builds: [{ version_code: 57 }, { version_code: undefined }] },
  ],
])(
  'what the cloud leaves out of %s is there as an empty one, and its numbers are numbers (%#)',
  async ([path, body, ask, whole]) => {
    await control.answer({ path: `/api/apps/a1${path && `/${path}`}`, status: 200, body });
    const { client } = await makeClient('nina@example.com');
    expect(await ask(client)).toMatchObject(whole);
  },
);

test('calls that meet an old token share one refresh and are sent again once', async () => {
  const { client, session } = await makeClient('nina@example.com');
  await control.forward(2 * 3_600_000);
  const answers = await Promise.all([client.me(), client.listApps(), client.usageDetail(7)]);
  expect(answers).toMatchObject([{ email: 'nina@example.com' }, { apps: [] }, { by_day: expect.any(Array) }]);
  expect(await asked('/api/auth/refresh')).toBe(1);

  await control.answer({ path: '/api/apps', status: 401, body: { error: 'No entry' }, times: 0 });
  const before = await asked('/api/apps');
  await expect(client.listApps()).rejects.toMatchObject({ status: 401, message: 'No entry' });
  expect((await asked('/api/apps')) - before).toBe(2);
  expect(session.isLoggedIn()).toBe(true);
});

test('who is not signed in hears so, and the cloud hears nothing', async () => {
  const { client } = await makeClient();
  const refused = { forUser: true, message: expect.stringMatching(/[Ss]ign in/) };
  await expect(client.me()).rejects.toMatchObject({ status: 401, ...refused });
  await expect(client.llmFetch()(`${cloud.url}/api/llm/v1/chat/completions`)).rejects.toMatchObject(refused);
  expect(await control.requests()).toEqual([]);
});

test('a call can be stopped by its caller, who then hears of the stop', async () => {
  const { client } = await makeClient('nina@example.com');
  await control.answer({ path: '/api/apps', hold: 'apps' });
  const stop = new AbortController();
  const stopped = expect(client.request('/api/apps', { signal: stop.signal })).rejects.toMatchObject({
    name: 'AbortError',
  });
  await expect.poll(() => asked('/api/apps')).toBe(1);
  stop.abort();
  await stopped;
});

test('an answer for somebody who has signed out since reaches nobody', async () => {
  const { session, client } = await makeClient('nina@example.com');
  await control.answer({ path: '/api/apps', hold: 'apps' });
  const late = expect(client.listApps()).rejects.toMatchObject({ status: 401, forUser: true });
  await expect.poll(() => asked('/api/apps')).toBe(1);
  await session.setTokens(readTokens(await control.signIn('omar@example.com')));
  await control.release('apps');
  await late;
  expect(await client.listApps()).toEqual({ apps: [] });
});

test('what is filled into a path can’t lead elsewhere', async () => {
  const { client } = await makeClient('nina@example.com');
  await expect(client.deleteApp('../me?x=')).rejects.toMatchObject({ status: 404 });
  expect(await control.requests('/api/apps/..%2Fme%3Fx%3D')).toHaveLength(1);
});

test('some calls change their form with what they are given', async () => {
  const { client } = await makeClient('nina@example.com');
  await control.reset();
  await control.answer({ path: '/api/*', status: 200, times: 0 });
  const calls = [
    () => client.storeAccess(),
    () => client.storeAccess('apple'),
    () => client.testerPool({ action: 'state' }),
    () => client.testerPool({ action: 'join' }),
    () => client.releaseWorkflow('a1', true, 'own'),
    () => client.saveReleaseDraft('a1', {}, 2),
    () => client.releasePrivacyPublish('a1', 'en', 'n@x.id', 'Boat', { camera: true, ads: 'maybe' }),
  ];
  for (const call of calls) await call().catch(() => {}); // the empty answers don't matter
  const seen = (await control.requests()).map(({ method, path, query, body }) => [method, path, query, body]);
  const workflow = '/api/apps/a1/release-workflow';
  const privacyPolicy = {
    language: 'en',
    supportEmail: 'n@x.id',
    appName: 'Boat',
    features: { camera: true },
  };
  expect(seen).toEqual([
    ['GET', '/api/store/access', {}, {}],
    ['POST', '/api/store/access', {}, { platform: 'apple' }],
    ['GET', '/api/tester-pool', {}, {}],
    ['POST', '/api/tester-pool', {}, { action: 'join' }],
    ['GET', workflow, { refresh: '1', credential: 'own' }, {}],
    ['PUT', workflow, {}, { draft: {}, revision: 2 }],
    ['PATCH', workflow, {}, { privacyPolicy }],
  ]);
});

test('model calls carry the person’s token and the version, and survive an old token', async () => {
  const { client } = await makeClient('nina@example.com');
  await control.forward(2 * 3_600_000);
  const ask = (body: object) =>
    client.llmFetch()(`${cloud.url}/api/llm/v1/chat/completions`, {
      method: 'POST',
      headers: {
        'content-type': 'application/json',
        authorization: 'Bearer placeholder',
        'x-tova-project': 'p1',
      },
      body: JSON.stringify(body),
    });
  const answer = await ask({ model: 'deepseek-flash', messages: [{ role: 'user', content: 'Hi' }] });
  expect(await answer.json()).toMatchObject({ choices: [{ message: { role: 'assistant' } }] });
  const [, seen] = await control.requests('/api/llm/v1/chat/completions');
  expect(seen?.headers).toMatchObject({ 'x-tova-version': '1.2.3', 'x-tova-project': 'p1' });
  expect((await ask({})).status).toBe(400);
});

test('events that the cloud refuses are done with, others are not', async () => {
  const { client } = await makeClient();
  const path = '/api/telemetry/events';
  const outcomes = [{ status: 400 }, { status: 503 }, { drop: true }];
  const done = [];
  for (const outcome of outcomes) {
    await control.answer({ path, ...outcome });
    done.push(await client.sendEvents({ events: [] }));
  }
  expect(done).toEqual([true, false, false]);
  await control.answer({ path: '/api/telemetry/errors', drop: true });
  expect(await client.reportError({ message: 'x' })).toBe(false);
});
