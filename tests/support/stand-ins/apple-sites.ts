import { join } from 'node:path';
import { vi } from 'vitest';
import { sleep } from '../../../common/waiting/sleep.ts';
import { createWindows } from '../../../desktop/windows/create-windows.ts';
import type { SiteWindow, Windows } from '../../../desktop/windows.ts';
import { appleStandIn } from '../../../dev/stores/apple/addresses.ts';
import { Apple } from '../../../dev/stores/apple/apple.ts';
import { appleServer } from '../../../dev/stores/apple/server.ts';
import { openDoor } from '../../../dev/stores/open-door.ts';
import { replaceServiceHosts } from '../../../main/settings/service-hosts.ts';
import { createSites } from '../../../main/stores/apple/sites.ts';

/** Else each window starts several, which is most of what it costs. */
const fewProcesses = ['--renderer-process-limit=1', '--disable-site-isolation-trials'];

/**
 * The stand-in of Apple and real, unseen windows on it, all in one browser. Pauses are short, and the clock stands
 * still: a limit passes only when `forward` says so.
 */
export async function startAppleSites(folder: string) {
  vi.stubEnv('DISPLAY', '').stubEnv('WAYLAND_DISPLAY', '');
  const apple = new Apple(folder);
  const door = await openDoor(async () => appleServer(apple));
  const { hosts, browsers } = appleStandIn(door.port);
  replaceServiceHosts(hosts);
  const downloads = join(folder, 'Downloads');
  const start = () => createWindows({ profiles: join(folder, 'browser'), languages: ['en'], downloads });
  let windows = start();
  let keeper: Promise<SiteWindow> | undefined;
  const opened: SiteWindow[] = [];
  const openSiteWindow: Windows['openSiteWindow'] = async (options) => {
    keeper ??= windows.openSiteWindow({ ...options, hidden: true });
    await keeper;
    const window = await windows.openSiteWindow(options);
    opened.push(window);
    return window;
  };
  let now = Date.now();
  const sites = createSites(
    { openSiteWindow },
    { ...browsers, flags: [...browsers.flags, ...fewProcesses] },
    {
      now: () => now,
      sleep: (ms, signal) => sleep(Math.min(ms, 20), signal),
    },
  );

  /** The open window, once it shows the sign-in page to the person. */
  async function askedToSignIn(): Promise<SiteWindow> {
    const find = () =>
      opened.find((one) => one.visible && !one.loading && one.url.startsWith(hosts.appleSignIn));
    return vi.waitUntil(find, { timeout: 60_000, interval: 20 });
  }

  return {
    apple,
    sites,
    downloads,
    /** Every window so far, also the closed ones. */
    opened,
    askedToSignIn,
    async signIn() {
      await (await askedToSignIn()).run('document.querySelector("button").click()');
    },
    /** As when the application quits: the next window knows only what the profile's files hold. */
    async restart() {
      await windows.closeAll();
      windows = start();
      keeper = undefined;
    },
    forward(ms: number) {
      now += ms;
    },
    async close() {
      await windows.closeAll();
      door.close();
    },
  };
}
