import { randomUUID } from 'node:crypto';
import type { Windows, WindowsOptions } from '../windows.ts';
import type { OpenedAppWindow } from './app/app-window.ts';
import { startWindowBrowser, type WindowBrowser } from './app/start/window-browser.ts';
import { hasDisplay } from './display.ts';
import { HiddenBrowser } from './hidden/hidden-browser.ts';
import { openHiddenPage } from './hidden/hidden-page.ts';
import { HiddenSession } from './hidden/web-session.ts';
import { OwnServers } from './pages/own-server.ts';
import { removeOldTraces } from './sites/caught-downloads.ts';
import { SiteProfile, siteProfilesIn } from './sites/site-profile.ts';

/** Loaded beside the browser's start, which it would hold up. */
const loadAppWindow = () => import('./app/app-window.ts');

export function createWindows(options: WindowsOptions): Windows {
  const unseen = !hasDisplay();
  const ownServers = new OwnServers();
  const settings = { ...options, unseen, ownServers };
  const sessions = new Map<string, HiddenSession>();
  const profiles = new Map<string, SiteProfile>();
  let browserVersion = '';
  let main: OpenedAppWindow | undefined;
  let ahead: Promise<WindowBrowser> | undefined;
  let tidied: Promise<void> | undefined;
  // Not before a window opens: until then this may be a second start, beside an application that runs.
  const tidySites = () => {
    tidied ??= removeOldTraces(siteProfilesIn(settings));
    return tidied;
  };
  const takeAhead = () => {
    const taken = ahead;
    ahead = undefined;
    return taken;
  };
  const dropPreparedWindow = async () => {
    const started = await takeAhead()?.catch(() => undefined);
    await started?.browser.close();
  };
  const hidden = new HiddenBrowser({
    ...options,
    onStarted({ version }) {
      browserVersion = version;
    },
  });
  const openMain = () => {
    if (!main || main.window.closed) throw new Error('The main window is not open');
    return main;
  };
  const closeSites = () => Promise.all([...profiles.values()].map((profile) => profile.closeAll()));
  if (unseen) options.log?.('[window] there is no display: windows run unseen');

  return {
    get browserVersion() {
      return browserVersion;
    },
    unseen,
    services: {
      chooseFiles: async (wanted) => openMain().services.chooseFiles(wanted),
      ask: async (box) => openMain().services.ask(box),
      writeClipboard: async (text) => openMain().services.writeClipboard(text),
      notify: async (note) => openMain().services.notify(note),
      userIsAway: async () => openMain().services.userIsAway(),
    },
    prepareAppWindow(look) {
      ahead ??= startWindowBrowser(settings, look);
      ahead.catch(() => {});
      loadAppWindow().catch(() => {}); // opening the window tells
    },
    dropPreparedWindow,
    async openAppWindow(wanted) {
      const started = await (takeAhead() ?? startWindowBrowser(settings, wanted));
      const { openAppWindow } = await loadAppWindow();
      main = await openAppWindow(started, settings, wanted);
      browserVersion = main.browserVersion;
      void tidySites();
      // Sign-in windows stand before the main window and go with it.
      main.window.on('closed', () => closeSites().catch(() => {}));
      return main.window;
    },
    async openSiteWindow({ profile: name, flags = [], ...wanted }) {
      await tidySites();
      const profile = profiles.get(name) ?? new SiteProfile(name, flags, settings);
      profiles.set(name, profile);
      return profile.open(wanted);
    },
    openHiddenPage: (wanted) => openHiddenPage(hidden, ownServers, wanted),
    async session({ name = randomUUID(), ...reach } = {}) {
      const session = sessions.get(name) ?? new HiddenSession(hidden, reach, () => sessions.delete(name));
      sessions.set(name, session);
      return session;
    },
    async siteState(origin) {
      if (!main || main.window.closed) return { origin: new URL(origin).origin, cookies: [], storage: {} };
      return main.siteState(origin);
    },
    leadPages: (portMeant) => ownServers.lead(portMeant),
    async closeAll() {
      await Promise.all([dropPreparedWindow(), main?.window.close(), hidden.close(), closeSites()]);
    },
  };
}
