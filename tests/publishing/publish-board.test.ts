import { execFileSync } from 'node:child_process';
import { readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { collectFiles } from '../../common/files/walk-files.ts';
import { writeFiles } from '../../main/projects/projects.fixture.ts';
import { expoApp } from '../../main/publishing/board/board.fixture.ts';
import type { VelmoraBridge } from '../../shared/bridge/index.ts';
import type { StagingSource } from '../../shared/records/publishing/publishing.ts';
import { bridgeOf, brief, calling, signIn } from '../support/agent.ts';
import { makeComputer } from '../support/machine/computer.ts';
import { filesHolding } from '../support/machine/files-holding.ts';
import { withWebsitePackages } from '../support/products/website-packages.ts';
import { startTestGitHost } from '../support/stand-ins/git-host.ts';
import { type RunningTova, startTova } from '../support/start-tova.ts';

const host = await startTestGitHost();
let tova: RunningTova;
let bridge: VelmoraBridge;

withWebsitePackages(async () => {
  const computer = await makeComputer();
  const answers = join(computer.home, 'answers.json');
  const chosen = { dialog: 'open', answer: [join(computer.home, 'upload.p12')] };
  await writeFile(answers, JSON.stringify([chosen, chosen, chosen]));
  tova = await startTova({ computer, env: { ...host.env, TOVA_DIALOG_ANSWERS: answers } });
  bridge = bridgeOf(tova.page);
  await signIn(tova);
});

async function bringIn(source: StagingSource) {
  const { token, suggestedName: name } = await bridge.publishPrepare(source);
  return bridge.publishCreate({ token, name, appRoot: '.', targets: ['android', 'ios'] });
}

/** Only the packages of websites come with the application. */
const unlessOffline = (skip: (note: string) => never) => (error: Error) => {
  if (!/install/i.test(error.message)) throw error;
  return skip(`The packages of apps can't be had: ${error.message}`);
};

test('a product whose repository the cloud knows can be brought back', async () => {
  const { target } = await host.makeRepository(expoApp());
  const first = await bringIn({ origin: 'repo', ...target });
  const { app } = await bridge.cloudAppBind(first.id, 'tide-again');
  const offered = async () => (await bridge.restorableApps()).filter(({ appId }) => appId === app.id);
  expect(await offered()).toEqual([]);
  await bridge.deleteProject(first.id);
  expect(await offered()).toEqual([]);
  await bridge.purgeProject(first.id);
  expect(await offered()).toMatchObject([{ kind: 'repo', repoUrl: target.url }]);
  await expect(bridge.restoreProject(app.id)).rejects.toThrow('access token');
  expect(await offered()).toMatchObject([{ needsToken: true }]);
  const second = await bridge.restoreProject(app.id, target.token);
  expect(second).toMatchObject({ source: first.source, git: first.git });
  expect(await bridge.gitGet(second.id)).toMatchObject({ hasToken: true });
  expect(await offered()).toEqual([]);
});

test('a website is wrapped into an app and built', async ({ skip }) => {
  const site = { origin: 'url', siteUrl: 'www.tide-shop.example/' } as const;
  const { id, name } = await bringIn(site).catch(unlessOffline(skip));
  expect(name).toBe('tide-shop');
  expect(await bridge.publishBuild(id, 'ios')).toMatchObject({ ok: true });
});

test('an app that was made here is exported on trial before anything is uploaded', async ({ skip }) => {
  const { id, dir } = await bridge.createProject('Tide', 'app').catch(unlessOffline(skip));
  const answers = [
    calling('save_brief', { ...brief, status: 'confirmed' }),
    calling('write_file', { path: 'docs/tides.md', content: 'High and low.\n' }),
    { text: 'Noted.' },
  ];
  await tova.cloud.model({ when: { kind: 'system' }, answers });
  await bridge.chatSend(id, 'An app for the tides, no questions');

  const screen = join(dir, 'app', 'index.tsx');
  const sound = await readFile(screen, 'utf8');
  await writeFile(screen, `import './not-there';\n${sound}`);
  expect(await bridge.publishBuild(id, 'android')).toMatchObject({
    code: 'preflight_failed',
    message: expect.stringContaining('Unable to resolve module ./not-there'),
  });
  expect(await bridge.buildList(id)).toEqual([]);

  await writeFile(screen, sound);
  // Building its server would take longer than all the rest.
  const deployment = { status: 'ready', url: 'https://api.example.com' };
  await tova.cloud.answer({ path: '/api/apps/*/publish', status: 200, body: { deployment } });
  expect(await bridge.publishBuild(id, 'android')).toMatchObject({ ok: true });
  await tova.cloud.forward(60_000);
  expect((await bridge.publishBoard(id)).rows[0]).toMatchObject({ status: 'ready', codeAhead: 0 });
});

test("an app out of a folder is signed with the person's key, whose passwords stay nowhere", async () => {
  const { home } = tova.computer;
  const [storePassword, keyPassword, wrong] = ['store-Zq81xv', 'key-Lm40pw', 'wrong-Hc77ty'];
  const openssl = (line: string) => execFileSync('openssl', line.split(' '), { cwd: home, stdio: 'ignore' });
  openssl('req -x509 -newkey rsa:2048 -nodes -subj /CN=Tide -keyout key.pem -out cert.pem');
  openssl(`pkcs12 -export -inkey key.pem -in cert.pem -out upload.p12 -passout pass:${storePassword}`);

  const path = await writeFiles(join(home, 'tide'), expoApp());
  const { id } = await bringIn({ origin: 'folder', path });
  await expect(bridge.publishUploadKeystore(id, { storePassword: wrong })).rejects.toThrow("can't be opened");
  await tova.cloud.answer({ path: '/api/apps/*/android-keystore', status: 500 });
  await expect(bridge.publishUploadKeystore(id, { storePassword, keyPassword })).rejects.toThrow();
  expect(await bridge.publishUploadKeystore(id, { storePassword, keyPassword })).toMatchObject({
    exists: true,
  });
  expect(await bridge.publishBuild(id, 'android')).toMatchObject({ ok: true });
  expect((await collectFiles(path)).sort()).toEqual(['app.json', 'package.json']);

  const told = JSON.stringify(await tova.cloud.telemetry());
  await tova.closeWindow();
  for (const password of [storePassword, keyPassword, wrong]) {
    expect(told + tova.log()).not.toContain(password);
    expect(filesHolding(password, home)).toEqual([]);
  }
});
