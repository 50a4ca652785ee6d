import { rm, stat } from 'node:fs/promises';
import { createServer } from 'node:http';
import { join } from 'node:path';
import sharp from 'sharp';
import { beforeAll, expect, onTestFinished, test } from 'vitest';
import { collectFiles } from '../../common/files/walk-files.ts';
import { serveSite } from '../../desktop/windows/testing.ts';
import { listen } from '../../dev/cloud/http/listen.ts';
import { bridgeMembers } from '../../shared/bridge/index.ts';
import { attachToWindow, testPortIn } from '../support/attach-to-window.ts';
import { makeComputer } from '../support/machine/computer.ts';
import { type RunningTova, startTova } from '../support/start-tova.ts';

let tova: RunningTova;
beforeAll(async () => {
  tova = await startTova();
});

test('the page has every member of the bridge and can change none', async () => {
  const members = await tova.page.evaluate(() => {
    const { velmora } = window as unknown as { velmora: object };
    const changes = [
      () => Object.assign(velmora, { getAppInfo: 1 }),
      () => Object.assign(velmora, { more: 1 }),
      () => Object.assign(window, { velmora: 1 }),
    ];
    for (const change of changes) {
      try {
        change();
        return ['changed'];
      } catch {
        // As it should be.
      }
    }
    return Object.getOwnPropertyNames(velmora);
  });
  expect(members.sort()).toEqual([...Object.keys(bridgeMembers), 'forcedLocale', 'pathForFile'].sort());
});

test('a preview finds nothing of the bridge, under any name of this computer', async () => {
  const site = await serveSite(() => '<!doctype html><title>preview</title>');
  onTestFinished(() => site.close());
  const { host, port } = new URL(site.origin);
  for (const name of [host, `localhost:${port}`, `127.0.0.1:${port}`]) {
    const address = `http://${name}`;
    await tova.page.evaluate((src) => {
      document.body.append(Object.assign(document.createElement('iframe'), { src }));
    }, address);
    const element = await tova.page.waitForSelector(`iframe[src="${address}"]`);
    const frame = await element.contentFrame();
    await frame?.waitForURL(`${address}/`);
    const reached = await frame?.evaluate(() => {
      const reach = (target: object) => {
        try {
          return 'velmora' in target;
        } catch (error) {
          return (error as Error).name;
        }
      };
      // Pages of one host could once open up to each other like this.
      document.domain = location.hostname.replace(/^\w+\.(?=tova)/, '');
      return [reach(window), reach(parent)];
    });
    expect(reached).toEqual([false, 'SecurityError']);
  }
});

test('a second start hands over its link, brings the window forward and changes no file', async () => {
  const { computer, page } = tova;
  const browser = await page.context().newCDPSession(page);
  const { windowId } = await browser.send('Browser.getWindowForTarget');
  const windowState = async () =>
    (await browser.send('Browser.getWindowBounds', { windowId })).bounds.windowState;
  await browser.send('Browser.setWindowBounds', { windowId, bounds: { windowState: 'minimized' } });
  await expect.poll(windowState).toBe('minimized');

  async function changedByAnotherStart(): Promise<string[]> {
    const before = await ownFiles(computer.home);
    expect((await computer.launch({ args: ['velmora://open'] }).done).code).toBe(0);
    const after = await ownFiles(computer.home);
    return [...new Map([...before, ...after]).keys()].filter((file) => before.get(file) !== after.get(file));
  }
  // The running application may still write what belongs to its own start.
  await expect.poll(changedByAnotherStart).toEqual([]);
  await expect.poll(windowState).toBe('normal');
});

test('a lost window comes back; lost again at once, it ends the application with a message', async () => {
  const { computer, program, log } = tova;
  const browser = async () =>
    (await computer.running()).find(
      ({ command }) => command.includes('--app=') && !command.includes('--type='),
    );
  const portFile = join(computer.userData, 'browser', 'window', 'DevToolsActivePort');
  const first = await browser();
  await rm(portFile);
  process.kill(first?.pid ?? Number.NaN, 'SIGKILL');
  await attachToWindow(portFile);

  process.kill((await browser())?.pid ?? Number.NaN, 'SIGKILL');
  expect((await program.done).code).toBe(1);
  expect(log()).toContain('Tova’s window closed unexpectedly');
  await expect.poll(() => computer.running()).toEqual([]);
});

test('a window that is closed before it shows anything is no failed start', async () => {
  const { computer } = tova;
  const portFile = join(computer.userData, 'browser', 'window', 'DevToolsActivePort');
  await rm(portFile, { force: true });
  // The page comes from a server that never answers, so the start cannot finish first.
  const asked = Promise.withResolvers<unknown>();
  const silent = createServer(asked.resolve);
  onTestFinished(() => void silent.close());
  const TOVA_PAGE_SERVER = `http://127.0.0.1:${await listen(silent, 0)}`;
  const { done } = computer.launch({ env: { TOVA_TEST_PORT: '0', TOVA_PAGE_SERVER } });
  await asked.promise;
  const targets = `${await testPortIn(portFile)}/json`;
  const open: { id: string; type: string }[] = JSON.parse(await (await fetch(targets)).text());
  await fetch(`${targets}/close/${open.find(({ type }) => type === 'page')?.id}`);
  expect(await done).toMatchObject({ code: 0, output: expect.not.stringContaining('[start]') });
});

test('a killed application leaves no browser and no cloud behind', async () => {
  const { computer, crash } = await startTova({ computer: tova.computer });
  expect((await computer.running()).length).toBeGreaterThan(2);
  await crash();
  await expect.poll(() => computer.running()).toEqual([]);
});

test('an unattended run takes a picture and leaves its files in one folder', async () => {
  const computer = await makeComputer();
  const picture = join(computer.userData, 'window.png');
  const { code, output } = await computer.launch({
    env: { VELMORA_SMOKE_OUT: picture, VELMORA_SMOKE_WIN: '1280x800' },
  }).done;
  expect(output).toContain('[smoke] ok');
  expect(code).toBe(0);
  expect((await sharp(picture).metadata()).width).toBe(1280);
  await expect.poll(() => computer.running()).toEqual([]);
  const files = [...(await ownFiles(computer.home)).keys()];
  expect(files.filter((file) => !file.startsWith('user data/'))).toEqual(linkEntry);
});

/** What makes `velmora://` links open the application. */
const linkEntry = ['.config/mimeapps.list', '.local/share/applications/tova-velmora.desktop'];

/** The browser, the package store and the local cloud write whenever they like; the tools are ours. */
const others = new Set([
  ...['.cache', '.pki', 'chromium', 'run', 'browser'],
  ...['pnpm-store', 'pnpm-store.partial', 'local-cloud', 'tools'],
]);

/** When each file below the home folder was last changed. */
async function ownFiles(home: string): Promise<Map<string, number>> {
  const files = await collectFiles(home, { sort: true, skipSymlinks: true, ignoreDirs: others });
  const times = files.map(async (file) => [file, (await stat(join(home, file))).mtimeMs] as const);
  return new Map(await Promise.all(times));
}
