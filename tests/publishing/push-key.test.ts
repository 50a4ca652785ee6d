import { spawnSync } from 'node:child_process';
import { mkdtemp, readdir, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { chromium } from 'playwright-core';
import { afterAll, beforeAll, beforeEach, describe, expect, test } from 'vitest';
import { html } from '../../dev/cloud/pages/html.ts';
import { json } from '../../dev/stores/apple/apple.ts';
import { makeP8Pair, team } from '../../dev/stores/apple/team.ts';
import { page as standInPage } from '../../dev/stores/pages.ts';
import { writeFiles } from '../../main/projects/fixture.ts';
import { expoApp } from '../../main/publishing/board/board.fixture.ts';
import { ensureCapabilities } from '../../main/stores/push/ensure-capabilities.ts';
import { pushText } from '../../main/stores/push/messages/push-messages.ts';
import { obtainPushKey } from '../../main/stores/push/portal/obtain-push-key.ts';
import texts from '../../renderer/messages/push-key/en.json' with { type: 'json' };
import { bridgeOf } from '../support/agent.ts';
import { enterWorkspace } from '../support/enter-workspace.ts';
import { type Computer, makeComputer } from '../support/machine/computer.ts';
import { startAppleSites } from '../support/stand-ins/apple-sites.ts';
import { backend, startHosts } from '../support/stand-ins/hosts.ts';
import { startTova } from '../support/start-tova.ts';
import { storeApp } from '../support/stored-app.ts';

const { accounts, addresses } = await startHosts();
const slowly = { timeout: 60_000, interval: 250 };
const entitlements = '"entitlements":{"com.apple.developer.usernotifications.time-sensitive":true},';

function pushingApp(more: Record<string, string> = {}) {
  const code = expoApp('1.2.0', '', { 'expo-notifications': '1' });
  const appJson = code['app.json']?.replace('"ios":{', `"ios":{${entitlements}`) ?? '';
  return { ...code, 'app.json': appJson, 'server/push.js': 'process.env.TIDE_APNS_KEY_P8', ...more };
}

/** Clicks in the portal's window as a person does, once that asks for it. */
async function signInToPortal({ userData }: Computer) {
  const portFile = join(userData, 'browser/sites/stand-in-persist_apple-developer/DevToolsActivePort');
  const click = async () => {
    const [port] = (await readFile(portFile, 'utf8')).split('\n');
    const browser = await chromium.connectOverCDP(`http://127.0.0.1:${port}`);
    try {
      const pages = browser.contexts().flatMap((context) => context.pages());
      const page = pages.find((one) => one.url().includes('signin'));
      await page?.getByRole('button', { name: 'Sign in' }).click({ noWaitAfter: true });
      return page !== undefined;
    } finally {
      await browser.close();
    }
  };
  await expect.poll(click, slowly).toBe(true);
}

test('a key goes from the portal to each kind of backend, and is left in no file, log or event', async () => {
  const computer = await makeComputer({ keyring: true });
  const env = { TOVA_SERVICE_HOSTS: JSON.stringify(addresses) };
  await storeApp(join(computer.home, 'projects'));
  await writeFiles(join(computer.home, 'projects/tide'), {
    'package.json': '{"name":"tide","dependencies":{"expo-notifications":"1"}}',
    'docs/push.md': 'APNS_KEY_P8',
  });
  const first = await startTova({ computer, env });
  let bridge = bridgeOf(first.page);
  await enterWorkspace(first.page, first.cloud);
  const bringIn = async (name: string, files: Record<string, string>) => {
    const path = await writeFiles(join(computer.home, name), pushingApp(files));
    const { token } = await bridge.publishPrepare({ origin: 'folder', path });
    return (await bridge.publishCreate({ token, name, appRoot: '.', targets: ['ios'] })).id;
  };
  const onVercel = await bringIn('Bay', { 'server/vercel.json': '{}' });
  const onRailway = await bringIn('Wave', { 'railway.json': '{}' });
  await bridge.storeCredSet('apple', {
    key_id: 'K',
    issuer_id: 'I',
    team_id: team.id,
    p8: makeP8Pair().privateKey,
  });

  // The build waits for its capability, which takes the one sign-in.
  await first.cloud.settings({ buildMs: 0, submissionMs: 0 });
  const building = bridge.publishBuild(onRailway, 'ios');
  await signInToPortal(computer);
  const built = await building;
  await bridge.publishSubmit(onRailway, built.ok ? built.build.id : '', 'testflight');
  await bridge.tfTestersAdd(onRailway, 'omar@example.com');
  await first.closeWindow();

  const tova = await startTova({ computer, env });
  const { page, cloud } = tova;
  bridge = bridgeOf(page);
  page.setDefaultTimeout(60_000);
  const press = (key: keyof typeof texts) =>
    page.getByRole('button', { name: texts[key], exact: true }).click();
  await page.locator('.sidebar').getByText('Wave').first().click();
  await page.locator('[data-row=store] > button[aria-expanded]').click();
  await page.locator('.pubb-push-opt').getByRole('button').first().click();
  await press('autoBtn');
  await page.locator('.ipush-key').waitFor();
  const { key } = await bridge.iosPushState(onRailway);
  expect(key).toMatchObject({ teamId: team.id, check: 'ok' });
  // The team's other apps get the same key.
  for (const id of [onVercel, 'tide'])
    expect(await bridge.iosPushBrowser(id)).toMatchObject({
      state: { key: { keyId: key?.keyId, check: 'ok' } },
    });

  const had = { DATABASE_URL: 'kept', TIDE_APNS_TOPIC: 'com.tide.old' };
  const own = [
    backend('railway-api', { variables: { ...had } }),
    backend('vercel-api', { variables: { ...had } }),
  ];
  Object.assign(accounts, { railway: own.slice(0, 1), vercel: own.slice(1) });
  await bridge.cloudEnvSet('tide', { GREETING: 'kept' });
  const others = Promise.all([
    bridge.iosPushBackend({ projectId: onVercel, token: 'token-of-vercel' }),
    bridge.iosPushBackend({ projectId: 'tide' }),
  ]);
  await press('bk.btn');
  await page.getByLabel(texts['bk.tokenPh']).fill('wrong');
  await press('bk.connect');
  await page.getByText('The token is wrong or no longer valid').waitFor();
  await page.getByLabel(texts['bk.tokenPh']).fill('token-of-railway');
  await press('bk.connect');
  await expect
    .poll(async () => (await bridge.iosPushState(onRailway)).key?.backend, slowly)
    .toMatchObject({ provider: 'railway', service: 'railway-api' });
  expect(await others).toMatchObject(
    ['vercel-api', "Tova's own hosting"].map((service) => ({ state: { key: { backend: { service } } } })),
  );

  const p8 = own[0]?.variables.TIDE_APNS_KEY_P8 ?? '';
  expect(p8).toContain('BEGIN PRIVATE KEY');
  for (const { variables, deployments } of own) {
    expect(deployments).toHaveLength(2);
    expect(variables).toEqual({
      DATABASE_URL: 'kept',
      TIDE_APNS_TOPIC: 'com.tide.app,com.tide.old',
      TIDE_APNS_KEY_ID: key?.keyId,
      TIDE_APNS_TEAM_ID: team.id,
      TIDE_APNS_KEY_P8: p8,
    });
  }
  const hosted = await bridge.cloudAppGet('tide');
  expect(hosted?.env.map((variable) => variable.key)).toEqual(
    expect.arrayContaining(['GREETING', 'APNS_KEY_P8']),
  );
  expect(hosted?.deployments).toMatchObject([{ status: 'ready' }]);

  const storage = await page.evaluate(() => JSON.stringify([localStorage, sessionStorage]));
  const told = JSON.stringify([await cloud.requests(), await cloud.telemetry()]);
  await tova.closeWindow();
  for (const secret of [p8.split('\n')[2] ?? '', 'token-of-']) {
    expect(storage + told + tova.log()).not.toContain(secret);
    const search = ['-rlF', '--exclude-dir=node_modules', '-D', 'skip', '-e', secret, computer.home];
    expect(spawnSync('grep', search, { encoding: 'utf8' }).stdout).toBe('');
  }
  expect(await readdir(computer.userData)).toEqual(
    expect.arrayContaining(['ios-push-keys.bin', 'backend-tokens.bin']),
  );
}, 300_000);

describe('when something goes wrong in the portal', { timeout: 180_000 }, () => {
  let folder: string;
  let portal: Awaited<ReturnType<typeof startAppleSites>>;
  const obtain = (teamId: string | null = null) => obtainPushKey(portal.sites, teamId, async () => undefined);
  const enable = async (bundleRowId: string) => {
    const missing = [{ type: 'USERNOTIFICATIONS_TIMESENSITIVE', label: 'Time Sensitive' }];
    const check = async () => ({ status: 'manual', missing, bundleRowId });
    const appDir = await writeFiles(join(folder, 'app'), pushingApp());
    return ensureCapabilities({ appDir, bundleId: 'com.tide.app', check, log() {}, sites: portal.sites });
  };

  beforeAll(async () => {
    folder = await mkdtemp(join(tmpdir(), 'tova-portal-'));
    portal = await startAppleSites(folder);
  });
  beforeEach(() => {
    Object.assign(portal.apple, { intercept: undefined, roles: ['ADMIN'], download: 'key' });
  });
  afterAll(async () => {
    await portal.close();
    await rm(folder, { recursive: true, maxRetries: 10 });
  });

  test('a closed window cancels, and stops the build', async () => {
    const obtaining = obtain();
    await (await portal.askedToSignIn()).close();
    expect(await obtaining).toEqual({ canceled: true });
    const stopped = expect(enable('row1')).rejects.toMatchObject({ code: 'pubc.capsCanceled' });
    await (await portal.askedToSignIn()).close();
    await stopped;
  });

  test('a sign-out in the middle and a missing right are told', async () => {
    const { apple } = portal;
    apple.intercept = ({ url }) => {
      if (url.pathname.endsWith('/configured')) apple.session++;
      return undefined;
    };
    const signedOut = obtain();
    await portal.signIn();
    expect(await signedOut).toEqual({ error: pushText('portal.signedOut') });

    Object.assign(apple, { intercept: undefined, roles: ['DEVELOPER'] });
    const refused = obtain();
    await portal.signIn();
    expect(await refused).toEqual({ error: pushText('portal.formChanged') });
    await expect(enable('row1')).rejects.toThrow(/403 .*not allowed/);
    expect(apple.keys.list('push')).toEqual([]);
  });

  test('a capability that stays off stops the build; another try turns it on', async () => {
    portal.apple.intercept = ({ method }) => (method === 'PATCH' ? json({}) : undefined);
    await expect(enable('row1')).rejects.toThrow('USERNOTIFICATIONS_TIMESENSITIVE');
    portal.apple.intercept = undefined;
    await enable('row1');
  });

  test('a download that never comes names the key; another try waits for the right team; a third finds no room', async () => {
    const { apple } = portal;
    apple.download = 'nothing';
    let isAsked = false;
    apple.intercept = ({ url }) => {
      isAsked ||= url.pathname.endsWith('/download');
      return undefined;
    };
    let outcome: unknown;
    obtain().then((answer) => {
      outcome = answer;
    });
    await expect.poll(() => (isAsked && portal.forward(30_000)) || outcome).toBeDefined();
    expect(outcome).toEqual({
      error: pushText('portal.noDownload', { keyId: apple.keys.list('push')[0]?.id ?? '' }),
    });

    apple.download = 'key';
    apple.intercept = () =>
      standInPage('portal', 'en', 'Create a key', html`<p class="team-name">Other - OTHERTEAM1</p>`);
    const obtaining = obtain(team.id);
    const window = () => portal.opened.find(({ closed }) => !closed);
    await expect
      .poll(() => window()?.run('document.getElementById("tova-banner").textContent'))
      .toContain(team.id);
    apple.intercept = undefined;
    await window()?.run('location.assign("/account")');
    expect(await obtaining).toMatchObject({
      key: { teamId: team.id, p8: expect.stringContaining('PRIVATE KEY') },
    });

    const ids = apple.keys.list('push').map(({ id }) => id);
    expect(await obtain()).toEqual({ error: expect.stringMatching(ids.join('.+')) });
    expect(
      spawnSync('grep', ['-rlF', '-D', 'skip', 'BEGIN PRIVATE', folder], { encoding: 'utf8' }).stdout,
    ).toBe('');
  });
});
