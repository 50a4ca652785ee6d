import { spawnSync } from 'node:child_process';
import { cp, readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { startTestCloud } from '../../dev/cloud/control/test-cloud.fixture.ts';
import { calling } from '../support/agent.ts';
import { startTestGitHost } from '../support/stand-ins/git-host.ts';
import { startMainProcess } from '../support/start-main-process.ts';

const host = await startTestGitHost();
const { cloud, control } = await startTestCloud();

async function startAs(email: string) {
  const computer = await startMainProcess(cloud.url, control);
  await computer.signIn(email);
  return computer;
}

test('a product finds back to its repository, though nothing was pushed there since it came from it', async () => {
  const { name, target, bare } = await host.makeRepository({
    'index.html': '<h1>Shop</h1>',
    'about.html': '',
  });
  const home = await startAs('nina@example.com');
  const { id } = await home.bridge.adoptProject('Shop', target);
  const answers = [calling('write_file', { path: 'prices.md', content: 'A loaf: 4' }), { text: 'Written.' }];
  await control.model({ when: { kind: 'system' }, answers });
  await home.bridge.chatSend(id, 'Write down the prices');
  await home.bridge.syncRetry(id);

  const { bridge } = await startAs('nina@example.com');
  await bridge.restoreProject(`sync:${id}`);
  expect(await bridge.gitGet(id)).toMatchObject({ known: { repo: name, managed: false } });
  expect(await bridge.gitCreate(id)).toMatchObject({ ok: false });
  expect(await bridge.gitLink(id, target.url, target.branch, target.token)).toMatchObject({ ok: true });
  expect(await bridge.gitPush(id)).toMatchObject({ ok: true });
  expect(await host.program(bare, 'show', 'main:prices.md')).toBe('A loaf: 4');
});

test('a website from a repository comes back with it, and goes live as that has it now', async () => {
  const { name, target } = await host.makeRepository({ 'index.html': '<h1>Open on Saturdays</h1>' });
  const home = await startAs('omar@example.com');
  const { token } = await home.bridge.publishPrepare({ origin: 'repo', ...target });
  const { id } = await home.bridge.publishCreate({ token, name: 'Shop', appRoot: '.', targets: ['web'] });
  await home.bridge.publishStart(id, 'shop');
  await control.model({ when: { kind: 'system' }, answers: [{ text: 'Noted.' }] });
  await home.bridge.chatSend(id, 'Remember that it is for sailors');
  await home.bridge.syncRetry(id);

  const { bridge } = await startAs('omar@example.com');
  expect(await bridge.restorableApps()).toMatchObject([{ kind: 'sync' }]);
  expect(await bridge.restoreProject(`sync:${id}`)).toMatchObject({
    source: { kind: 'publish', origin: 'repo' },
    git: { url: target.url },
  });
  await (await host.clone(name)).push({ 'index.html': '<h1>Open on Sundays</h1>' });
  // Old code must not go live because the repository doesn't open.
  await expect(bridge.publishStart(id)).rejects.toThrow(/token/);
  await bridge.publishSetToken(id, target.token);
  const { detail } = await bridge.publishStart(id);
  expect(await (await fetch(detail.app.published_url ?? '')).text()).toContain('Open on Sundays');
});

test('what a pull has brought is told after a crash, too', async () => {
  const { name, target } = await host.makeRepository({ 'index.html': '<h1>Shop</h1>' });
  const before = await startMainProcess(cloud.url, control);
  const { id, dir } = await before.bridge.adoptProject('Shop', target);
  await (await host.clone(name)).push({ 'index.html': '<h1>Bakery</h1>', 'hours.html': '9-5' });
  await writeFile(join(dir, '.git/info/exclude'), 'hours.html');
  await writeFile(join(dir, 'hours.html'), 'by chance');
  await before.bridge.gitGet(id);
  const fixture = join(import.meta.dirname, '../../main/git/killed.fixture.ts');
  const head = () => host.program(dir, 'rev-parse', 'HEAD');
  const old = await head();
  for (let steps = 1; (await head()) === old; steps++)
    spawnSync(process.execPath, [fixture, dir, String(steps)]);
  expect(await readFile(join(dir, 'index.html'), 'utf8')).toBe('<h1>Shop</h1>');

  const { bridge } = await startMainProcess(cloud.url, control, (projects) =>
    cp(before.projects, projects, { recursive: true }),
  );
  const told = async () => (await bridge.chatPage(id)).messages.map(({ text }) => text);
  const notes = [/repository: 2 .*hours\.html, index\.html/, /only on this computer: hours\.html/];
  const expected = notes.map((note) => expect.stringMatching(note));
  await vi.waitFor(async () => expect(await told()).toEqual(expected), 10_000);
});
