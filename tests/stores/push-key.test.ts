import { readdir } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { makeP8Pair, team } from '../../dev/stores/apple/team.ts';
import { writeFiles } from '../../main/projects/projects.fixture.ts';
import { expoApp } from '../../main/publishing/board/board.fixture.ts';
import texts from '../../renderer/messages/push-key/en.json' with { type: 'json' };
import { bridgeOf } from '../support/agent.ts';
import { enterWorkspace } from '../support/enter-workspace.ts';
import { makeComputer } from '../support/machine/computer.ts';
import { filesHolding } from '../support/machine/files-holding.ts';
import { storeApp } from '../support/products/stored-app.ts';
import { signInAtApple } from '../support/stand-ins/apple-sign-in.ts';
import { backend, startHosts } from '../support/stand-ins/hosts.ts';
import { startTova } from '../support/start-tova.ts';

const { accounts, addresses } = await startHosts();
const seldom = { interval: 250 };
const entitlements = '"entitlements":{"com.apple.developer.usernotifications.time-sensitive":true},';

function pushingApp(more: Record<string, string> = {}) {
  const code = expoApp('1.2.0', '', { 'expo-notifications': '1' });
  const appJson = code['app.json']?.replace('"ios":{', `"ios":{${entitlements}`) ?? '';
  return { ...code, 'app.json': appJson, 'server/push.js': 'process.env.TIDE_APNS_KEY_P8', ...more };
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
  await signInAtApple(computer, 'apple-developer');
  const built = await building;
  await bridge.publishSubmit(onRailway, built.ok ? built.build.id : '', 'testflight');
  await bridge.tfTestersAdd(onRailway, 'omar@example.com');
  await first.closeWindow();

  const tova = await startTova({ computer, env });
  const { page, cloud } = tova;
  bridge = bridgeOf(page);
  const press = (key: keyof typeof texts) =>
    page.getByRole('button', { name: texts[key], exact: true }).click();
  await page.locator('.sidebar').getByText('Wave').first().click();
  await page.locator('[data-row=store] > button[aria-expanded]').click();
  await page.locator('.pubb-push-opt').getByRole('button').first().click();
  await press('autoBtn');
  await page.locator('.ipush-key').waitFor();
  await expect
    .poll(async () => (await bridge.iosPushState(onRailway)).key, seldom)
    .toMatchObject({ teamId: team.id, check: 'ok' });
  const { key } = await bridge.iosPushState(onRailway);

  const had = { DATABASE_URL: 'kept', TIDE_APNS_TOPIC: 'com.tide.old' };
  const own = [
    backend('railway-api', { variables: { ...had } }),
    backend('vercel-api', { variables: { ...had } }),
  ];
  Object.assign(accounts, { railway: own.slice(0, 1), vercel: own.slice(1) });
  await bridge.cloudEnvSet('tide', { GREETING: 'kept' });
  // The team's other apps get the same key.
  const others = Promise.all(
    [{ projectId: onVercel, token: 'token-of-vercel' }, { projectId: 'tide' }].map(async (request) => {
      await bridge.iosPushBrowser(request.projectId);
      return bridge.iosPushBackend(request);
    }),
  );
  await press('bk.btn');
  await page.getByLabel(texts['bk.tokenPh']).fill('wrong');
  await press('bk.connect');
  await page.getByText('The token is wrong or no longer valid').waitFor();
  await page.getByLabel(texts['bk.tokenPh']).fill('token-of-railway');
  await press('bk.connect');
  await expect
    .poll(async () => (await bridge.iosPushState(onRailway)).key?.backend, seldom)
    .toMatchObject({ provider: 'railway', service: 'railway-api' });
  expect(await others).toMatchObject(
    ['vercel-api', 'Tova’s own hosting'].map((service) => ({
      state: { key: { keyId: key?.keyId, check: 'ok', backend: { service } } },
    })),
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
    expect(filesHolding(secret, computer.home)).toEqual([]);
  }
  expect(await readdir(computer.userData)).toEqual(
    expect.arrayContaining(['ios-push-keys.bin', 'backend-tokens.bin']),
  );
});
