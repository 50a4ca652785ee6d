import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { beforeEach, expect, test, vi } from 'vitest';
import { appInCloud } from '../../dev/cloud/builds/app.fixture.ts';
import { startTestCloud } from '../../dev/cloud/control/test-cloud.fixture.ts';
import { signedInClient } from '../../main/cloud/client.fixture.ts';
import { quietRegistry } from '../../main/operations/registry.fixture.ts';
import { makeProjects } from '../../main/projects/projects.fixture.ts';
import { registerRenameHandlers } from '../../main/rename/operations.ts';
import { replaceServiceHosts } from '../../main/settings/service-hosts.ts';
import { chosenJob } from '../../renderer/rename/impact/choices.ts';
import { isRenameDone, newRenameJob, nextRenameStep } from '../../renderer/rename/job/rename-job.ts';
import { rename } from '../../shared/bridge/areas/release/rename.ts';
import { storeApp } from '../support/products/stored-app.ts';

// The page's runner, the real operations and a local cloud, without a window.
const { cloud, control } = await startTestCloud();
replaceServiceHosts({ appStoreSearch: `${cloud.url}/stand-in/app-store` });

beforeEach(async () => {
  const stored = new Map<string, string>();
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => stored.set(key, value),
    removeItem: (key: string) => stored.delete(key),
  });
  await control.settings({ buildMs: 0, submissionMs: 0, listingPushFailure: null });
});

/** A new page: it knows only what local storage holds. */
async function openPage(ask: (member: string, params: unknown[]) => Promise<unknown>) {
  const memberOf = (name: string) =>
    name === 'forcedLocale' ? 'en' : (...params: unknown[]) => ask(name, params);
  vi.resetModules();
  vi.stubGlobal('window', { velmora: new Proxy({}, { get: (_, name) => memberOf(String(name)) }) });
  const { begunRenameJob } = await import('../../renderer/rename/job/kept-jobs.ts');
  const job = () => begunRenameJob('tide') ?? expect.unreachable('No job is kept');
  const states = () => Object.fromEntries(Object.entries(job().st).map(([step, { s }]) => [step, s]));
  return { ...(await import('../../renderer/rename/job/run-rename.ts')), job, states };
}

/** "Tide", which both stores know. */
async function publishedApp() {
  const app = await appInCloud(cloud.url);
  for (const [platform, track] of Object.entries({ ios: 'testflight', android: 'internal' }))
    await app.ask('POST', '/submissions', { build_id: (await app.build({ platform })).id, track });
  const workflow = async () => (await app.ask('GET', '/release-workflow')).workflow;
  async function list(fields: object) {
    const { draft, revision } = await workflow();
    Object.assign(draft.listing, fields);
    await app.ask('PUT', '/release-workflow', { draft, revision, draftOnly: true });
  }
  await list({ description: 'Tide tells the tides.\nBy Tide Ltd, tide.example', whatsNew: 'Tide is faster' });
  await app.ask('PUT', '/appstore', {
    extras: { subtitle: 'Tide knows when the sea is low', keywords: 'Tide,sea' },
  });
  const privacyPolicy = { text: 'Tide keeps nothing.' };
  const { privacyUrl } = await app.ask('PATCH', '/release-workflow', { privacyPolicy });

  const { root, projects } = await makeProjects();
  await storeApp(join(root, 'projects'));
  const registry = quietRegistry();
  registerRenameHandlers({
    handle: registry.registerHandler,
    cloud: signedInClient(cloud.url, app.tokens.access_token),
    loggedIn: () => true,
    isBusy: () => false,
    list: () => projects.list(),
    get: (id) => projects.require(id),
    cloudAppIdOf: async () => app.id,
    whileNaming: (_ids, change) => change(),
    appStoreId: async () => app.id,
    rename: ({ id }, name, options) => projects.rename(id, name, options),
    saving: (_project, change) => change(),
    renaming: async () => {},
    renamed: async () => {},
    touched() {},
  });
  async function planFor(store: string, short: string, unticked: string[] = []) {
    const job = newRenameJob(['Tide', 'Tide'], store, short);
    const request = { projectId: 'tide', ...job };
    const plan = await registry.call(rename.renamePlan, request);
    const code = await registry.call(rename.renameCode, request);
    return { plan, job: chosenJob(job, plan, code, new Set(unticked)) };
  }
  return {
    ...app,
    workflow,
    list,
    planFor,
    registry,
    bridge: (member: string, params: unknown[]) =>
      registry.answer(member, params, { closed: false, push() {} }),
    policy: async () => (await fetch(privacyUrl)).text(),
    product: async () => (await projects.require('tide')).name,
    config: async () => JSON.parse(await readFile(join(root, 'projects/tide/app.json'), 'utf8')).expo,
  };
}

test('an app is renamed in both stores, its texts and its code, also when the page ends in the middle', async () => {
  const app = await publishedApp();
  const { plan, job } = await app.planFor('Tide Pro', 'Pro', ['whatsNew']);
  expect(plan).toMatchObject({ apple: { name: 'Tide', state: 'now' }, play: true, tooLong: ['subtitle'] });

  // The cloud changes the texts, and its answer never arrives.
  const cutOff = Promise.withResolvers<void>();
  const first = await openPage(async (member, params) => {
    const answer = await app.bridge(member, params);
    if (params[1] !== 'texts') return answer;
    cutOff.resolve();
    return new Promise(() => {});
  });
  first.runRename('tide', job);
  await cutOff.promise;
  await first.runRename('tide', job);
  expect(first.states()).toEqual({ apple: 'ok', texts: 'run' });

  const asked = vi.fn(app.bridge);
  const page = await openPage(asked);
  await page.runRename('tide', page.job());
  expect(asked.mock.calls[0]).toMatchObject(['renameStep', [{}, 'texts']]);
  expect(page.states()).toEqual({ apple: 'ok', texts: 'ok', play: 'ok', privacy: 'ok', product: 'ok' });
  expect(JSON.stringify(await app.config())).not.toContain('Pro');
  await page.runRename('tide', page.job(), 'code');
  expect(isRenameDone(page.job())).toBe(true);

  expect(await app.workflow()).toMatchObject({
    draft: {
      listing: {
        title: 'Tide Pro',
        description: 'Tide Pro tells the tides.\nBy Tide Ltd, tide.example',
        whatsNew: 'Tide is faster',
      },
    },
    listingPush: { ok: true, stale: false },
  });
  expect((await app.ask('GET', '/appstore')).appstore.extras.keywords).toBe('Tide Pro,sea');
  expect(await app.policy()).toContain('Tide Pro keeps nothing.');
  expect(await app.product()).toBe('Tide Pro');
  expect((await app.planFor('X', 'X')).plan).toMatchObject({
    apple: { name: 'Tide Pro' },
    product: 'Tide Pro',
  });
  expect(await app.config()).toMatchObject({
    name: 'Pro',
    slug: 'tide',
    android: { package: 'com.tide.app' },
  });
});

test('a name that another app has stops the rename before anything changes', async () => {
  await (await publishedApp()).list({ title: 'Harbour' });
  const app = await publishedApp();
  expect(await app.registry.call(rename.renameTaken, 'harbour')).toBe('taken');
  const page = await openPage(app.bridge);
  await page.runRename('tide', (await app.planFor('Harbour', 'Harbour')).job);
  expect(page.job().st).toEqual({ apple: { s: 'fail', err: expect.stringContaining('Harbour') } });
  expect((await app.workflow()).draft.listing.title).toBe('Tide');
  expect(await app.product()).toBe('Tide');
});

test('Google Play waits for the texts, and a text that was edited since the plan is left as it is', async () => {
  const app = await publishedApp();
  const { job } = await app.planFor('Ebb', 'Ebb', ['privacy', 'code']);
  let textsFail = true;
  const page = await openPage((member, params) =>
    textsFail && params[1] === 'texts'
      ? Promise.reject(new Error('fetch failed'))
      : app.bridge(member, params),
  );
  await page.runRename('tide', job);
  expect(page.states()).toEqual({ apple: 'ok', texts: 'fail', product: 'ok' });
  expect([nextRenameStep(page.job()), isRenameDone(page.job())]).toEqual([undefined, false]);
  const failed = page.job();
  await page.skipRenameStep('tide', failed, 'texts');
  expect([page.states().play, isRenameDone(page.job())]).toEqual([undefined, true]);

  textsFail = false;
  await app.list({ description: 'Tide, newly worded' });
  await page.runRename('tide', failed, 'texts');
  expect(page.job().st).toMatchObject({
    texts: { s: 'warn', r: { failed: ['description'] } },
    play: { s: 'ok' },
  });
  expect((await app.workflow()).draft.listing).toMatchObject({
    description: 'Tide, newly worded',
    whatsNew: 'Ebb is faster',
  });
  expect(await app.policy()).toContain('Tide keeps nothing.');
});
