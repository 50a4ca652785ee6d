import { join } from 'node:path';
import { expect, vi } from 'vitest';
import { sleep } from '../../../common/waiting/sleep.ts';
import { createWindows } from '../../../desktop/windows/create-windows.ts';
import type { SiteWindow, Windows } from '../../../desktop/windows.ts';
import { appleStandIn } from '../../../dev/stores/apple/addresses.ts';
import { Apple } from '../../../dev/stores/apple/apple.ts';
import { appleServer } from '../../../dev/stores/apple/server.ts';
import { openDoor } from '../../../dev/stores/open-door.ts';
import { replaceServiceHosts } from '../../../main/settings/service-hosts.ts';
import { createSites } from '../../../main/stores/apple/sites.ts';

/** The stand-in of Apple and real, unseen windows on it. Pauses are short; a limit passes when `forward` says so. */
export async function startAppleSites(folder: string) {
  vi.stubEnv('DISPLAY', '').stubEnv('WAYLAND_DISPLAY', '');
  const apple = new Apple(folder);
  const door = await openDoor(async () => appleServer(apple));
  const { hosts, browsers } = appleStandIn(door.port);
  replaceServiceHosts(hosts);
  const downloads = join(folder, 'Downloads');
  const windows = createWindows({ profiles: join(folder, 'browser'), languages: ['en'], downloads });
  const opened: SiteWindow[] = [];
  const openSiteWindow: Windows['openSiteWindow'] = async (options) => {
    const window = await windows.openSiteWindow(options);
    opened.push(window);
    return window;
  };
  let ahead = 0;
  const sites = createSites({ openSiteWindow }, browsers, {
    now: () => Date.now() + ahead,
    sleep: (ms, signal) => sleep(Math.min(ms, 50), signal),
  });

  /** The open window, once it shows the sign-in page to the person. */
  async function askedToSignIn(): Promise<SiteWindow> {
    const find = () =>
      opened.find((one) => one.visible && !one.loading && one.url.startsWith(hosts.appleSignIn));
    await expect.poll(find, { timeout: 30_000 }).toBeDefined();
    return find() ?? askedToSignIn();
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
    /** From now on the browser of App Store Connect isn't started anew for each window. */
    async keepBrowser() {
      const profile = `${browsers.profilePrefix}persist:asc`;
      await windows.openSiteWindow({
        profile,
        flags: browsers.flags,
        title: 'Kept',
        width: 800,
        height: 600,
        hidden: true,
      });
    },
    forward(ms: number) {
      ahead += ms;
    },
    async close() {
      await windows.closeAll();
      door.close();
    },
  };
}
