import { readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { startTestCloud } from '../../dev/cloud/control/test-cloud.fixture.ts';
import { signedInClient } from '../../main/cloud/client.fixture.ts';
import { createGit } from '../../main/git/git.ts';
import { conversationOf, storeProducts } from '../support/products/stored-products.ts';
import { startMainProcess } from '../support/start-main-process.ts';

const { cloud, control } = await startTestCloud();

/** A finished website of one page. */
async function layBakery(root: string): Promise<void> {
  await storeProducts(root, { bakery: conversationOf(['A page for a bakery', 'Here it is.']) });
  const dir = join(root, 'bakery');
  const git = createGit({ noteForAgent() {} });
  await git.initRepo(dir);
  await git.ensureGitignore(dir);
  await git.saveAll(dir, 'turn: A page for a bakery');
  await git.stop();
}

const start = (layProducts?: typeof layBakery) => startMainProcess(cloud.url, control, layProducts);

test('a product live from home is the same website at work, with its variables', async () => {
  const home = await start(layBakery);
  await home.signIn('nina@example.com');
  await home.bridge.syncRetry('bakery');
  const { detail } = await home.bridge.publishStart('bakery', 'bread');
  await home.bridge.cloudEnvSet('bakery', { OVEN: 'hot' });

  const work = await start();
  await work.signIn('nina@example.com');
  const { dir, languages } = await work.bridge.restoreProject('sync:bakery');
  expect(languages).toEqual(['en']);
  expect(await readFile(join(dir, '.env.local'), 'utf8')).toContain('OVEN=hot');
  const again = await work.bridge.publishStart('bakery', 'bread', true);
  expect(again.detail.app).toMatchObject({ id: detail.app.id, slug: 'bread' });
});

test('a key that the cloud has not taken yet survives a pull, and gives way to a newer one later', async () => {
  const { bridge, projects, signIn } = await start(layBakery);
  await signIn('tara@example.com');
  await bridge.cloudEnvSet('bakery', { OVEN_KEY: 'loaf-11-old' });
  await control.model({ when: { kind: 'system' }, answers: [{ text: 'It is replaced.' }] });
  await control.answer({ method: 'PUT', path: '/api/apps/*/env', status: 503 });
  await bridge.chatSend('bakery', 'OVEN_KEY=loaf-22-new');
  await bridge.syncRetry('bakery');
  const pulled = async () => {
    await bridge.syncPull('bakery');
    return readFile(join(projects, 'bakery', '.env.local'), 'utf8');
  };
  expect(await pulled()).toContain('loaf-22-new');

  const elsewhere = signedInClient(cloud.url, (await control.signIn('tara@example.com')).access_token);
  const { app } = (await bridge.cloudAppGet('bakery')) ?? {};
  await elsewhere.setEnv(app?.id ?? '', { OVEN_KEY: 'loaf-33-newer' });
  await bridge.publishStart('bakery', 'loaves');
  expect((await elsewhere.envValues(app?.id ?? '')).values).toEqual({ OVEN_KEY: 'loaf-33-newer' });
  expect(await pulled()).toContain('loaf-33-newer');
});

test('what went live from home counts as live at work, brought back or pulled', async () => {
  const home = await start(layBakery);
  await home.signIn('rina@example.com');
  const goLive = async () => {
    await home.bridge.syncRetry('bakery');
    await home.bridge.publishStart('bakery', 'rolls', true);
  };
  await goLive();

  const work = await start();
  await work.signIn('rina@example.com');
  const local = async () => (await work.bridge.cloudAppGet('bakery'))?.local;
  await work.bridge.restoreProject('sync:bakery');
  expect(await local()).toMatchObject({ changed: false });

  await writeFile(join(home.projects, 'bakery', 'index.html'), '<h1>Fresh bread</h1>');
  await goLive();
  await work.bridge.syncPull('bakery');
  expect(await local()).toMatchObject({ changed: false });
  await writeFile(join(work.projects, 'bakery', 'index.html'), '<h1>Cake</h1>');
  expect(await local()).toMatchObject({ changed: true, changedList: ['index.html'] });
});

test('a computer without what is live replaces it only when somebody says so', async () => {
  const home = await start(layBakery);
  await home.signIn('lina@example.com');
  await home.bridge.syncRetry('bakery');
  const { detail } = await home.bridge.publishStart('bakery', 'cakes');
  const work = await start();
  await work.signIn('lina@example.com');
  await work.bridge.restoreProject('sync:bakery');
  await writeFile(join(home.projects, 'bakery', 'index.html'), '<h1>Fresh bread</h1>');
  await home.bridge.publishStart('bakery');

  // There is no window to ask in.
  const statusAt = async ({ bridge }: typeof home) => (await bridge.publishStart('bakery')).deployment.status;
  const visitorsSee = async () => (await fetch(detail.app.published_url ?? '')).text();
  expect(await statusAt(work)).toBe('canceled');
  await expect(work.bridge.appBackendDeploy('bakery')).rejects.toMatchObject({ forUser: true });
  expect(await visitorsSee()).toContain('Fresh bread');

  await home.bridge.syncRetry('bakery');
  await work.bridge.syncPull('bakery');
  await writeFile(join(work.projects, 'bakery', 'index.html'), '<h1>Cake</h1>');
  expect(await statusAt(work)).toBe('ready');
  expect(await visitorsSee()).toContain('Cake');
});

test('who used the computer in between takes nothing from the first person’s product', async () => {
  const { bridge, projects, signIn } = await start(layBakery);
  await signIn('sari@example.com');
  const first = await bridge.publishStart('bakery', 'buns');
  await bridge.shareInvite('bakery', 'omar@example.com');

  await signIn('omar@example.com');
  const [invite] = await bridge.shareInvites();
  await bridge.shareRespond(invite?.id ?? '', 'accept');
  expect(await bridge.syncStatus('bakery', true)).toMatchObject({ sharedFrom: 'sari' });
  await signIn('maya@example.com');
  const other = await bridge.publishStart('bakery', 'buns', true);
  expect(other.detail.app.id).not.toBe(first.detail.app.id);

  await signIn('sari@example.com');
  await writeFile(join(projects, 'bakery', 'index.html'), '<h1>Fresh bread</h1>');
  expect(await bridge.syncRetry('bakery')).toMatchObject({
    collaboration: 'owner',
    sharedFrom: undefined,
    remote: { rev: 2 },
  });
  expect((await bridge.publishStart('bakery')).detail.app.id).toBe(first.detail.app.id);
});

test('a product stays finished when its chat is cleared, and the chat stays cleared', async () => {
  const home = await start(layBakery);
  await home.signIn('dewi@example.com');
  await home.bridge.syncRetry('bakery');
  await home.bridge.chatClear('bakery');
  expect(await home.bridge.syncRetry('bakery')).toMatchObject({ remote: { rev: 2 } });

  const work = await start();
  await work.signIn('dewi@example.com');
  await work.bridge.restoreProject('sync:bakery');
  expect((await work.bridge.chatPage('bakery')).messages).toEqual([]);
  expect(await work.bridge.shareInvite('bakery', 'omar@example.com')).toMatchObject({
    invites: [{ email: 'omar@example.com' }],
  });
});
