import { type ChildProcess, spawn, spawnSync } from 'node:child_process';
import { once } from 'node:events';
import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { afterAll, beforeAll, describe, expect, test, vi } from 'vitest';
import type { Windows } from '../../windows.ts';
import { createWindows } from '../create-windows.ts';
import { serveSite, type TestSite, temporaryFolder } from '../testing.ts';

let folder: Awaited<ReturnType<typeof temporaryFolder>>;
let site: TestSite;
const secret = 'handed out once';

beforeAll(async () => {
  folder = await temporaryFolder();
  site = await serveSite((request, response) => {
    if (request.url === '/sign-in') response.setHeader('set-cookie', ['session=1', 'kept=1; max-age=1000']);
    if (request.url === '/key') {
      response.setHeader('content-disposition', 'attachment; filename="AuthKey.p8"');
      response.setHeader('cache-control', 'private, max-age=600');
      return secret;
    }
    return `<title>site</title><p id=cookies>${request.headers.cookie ?? ''}</p><a id=key href="/key">key</a>`;
  });
});
afterAll(async () => {
  site?.close();
  await folder?.remove();
});

const cookies = 'document.cookie.split("; ").sort().join()';

test('windows of a profile share its sign-in, which outlives them; a caught download stays in no file', async () => {
  const leftByKill = join(folder.path, 'sites', 'other', 'downloads');
  await mkdir(leftByKill, { recursive: true });
  await writeFile(join(leftByKill, 'half.crdownload'), secret);
  vi.stubEnv('DISPLAY', '').stubEnv('WAYLAND_DISPLAY', '');
  const windows = createWindows({ profiles: folder.path, languages: ['en'] });
  const wanted = { profile: 'persist:asc', title: 'Connect', width: 1180, height: 820 };
  const first = await windows.openSiteWindow(wanted);
  await first.load(`${site.origin}/sign-in`);
  const second = await windows.openSiteWindow({ ...wanted, hidden: true });
  await second.load(site.origin);
  expect([first.visible, second.visible, second.loading, second.url]).toEqual([
    true,
    false,
    false,
    `${site.origin}/`,
  ]);
  expect(await second.run(`[${cookies}, innerWidth]`)).toEqual(['kept=1,session=1', 1180]);
  await expect(second.load('http://localhost:1/')).rejects.toThrow('net::ERR_');
  await second.load(site.origin);

  const caught = await second.catchDownload();
  expect(caught.started).toBe(false);
  await second.run('document.getElementById("key").click()').catch(() => {});
  expect([await caught.text, caught.started]).toEqual([secret, true]);
  (await second.catchDownload()).stop();

  const closed = vi.fn();
  second.on('closed', closed);
  await second.close();
  expect([second.closed, first.closed, closed.mock.calls.length]).toEqual([true, false, 1]);
  await expect(second.run('1')).rejects.toThrow('The window has been closed');
  await first.close();
  expect(spawnSync('grep', ['-rlF', '-D', 'skip', secret, folder.path]).stdout.toString()).toBe('');

  const later = await windows.openSiteWindow(wanted);
  await later.load(site.origin);
  expect(await later.run(cookies)).toBe('kept=1,session=1');
  await windows.closeAll();
  expect(later.closed).toBe(true);
});

describe.runIf(process.platform === 'linux')('on a screen', () => {
  let screen: ChildProcess;
  let windows: Windows;

  beforeAll(async () => {
    screen = spawn('Xvfb', ['-displayfd', '1', '-screen', '0', '1600x1000x24'], {
      stdio: ['ignore', 'pipe', 'ignore'],
    });
    const [number] = await once(screen.stdout as NonNullable<typeof screen.stdout>, 'data');
    vi.stubEnv('DISPLAY', `:${String(number).trim()}`);
    windows = createWindows({ profiles: join(folder.path, 'screen'), languages: ['en'] });
  });
  afterAll(async () => {
    await windows?.closeAll();
    screen?.kill();
  });

  test('a window hides and shows with its page and its sign-in', async () => {
    const window = await windows.openSiteWindow({ profile: 'a', title: 'A', width: 900, height: 600 });
    await window.load(`${site.origin}/sign-in`);
    await window.load(`${site.origin}/account`);
    for (const change of ['hide', 'show'] as const) {
      await window[change]();
      expect([window.visible, window.url]).toEqual([change === 'show', `${site.origin}/account`]);
      expect(await window.run(`[${cookies}, document.title]`)).toEqual(['kept=1,session=1', 'site']);
    }
    const other = await windows.openSiteWindow({
      profile: 'a',
      title: 'B',
      width: 500,
      height: 400,
      hidden: true,
    });
    await other.load(site.origin);
    expect(await other.run(cookies)).toBe('kept=1,session=1');
  });
});
