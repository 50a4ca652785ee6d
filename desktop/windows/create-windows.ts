import type { AppWindow, Windows, WindowsOptions } from '../windows.ts';
import { type OpenedAppWindow, openAppWindow } from './app-window.ts';
import { hasDisplay } from './display.ts';

export function createWindows(options: WindowsOptions): Windows {
  const unseen = !hasDisplay();
  const settings = { ...options, unseen };
  let main: OpenedAppWindow | undefined;
  const openMain = () => {
    if (!main || main.window.closed) throw new Error('The main window is not open');
    return main;
  };
  if (unseen) options.log?.('[window] there is no display: windows run unseen');

  return {
    get browserVersion() {
      return main?.browserVersion ?? '';
    },
    unseen,
    services: {
      chooseFiles: async (wanted) => openMain().services.chooseFiles(wanted),
      ask: async (box) => openMain().services.ask(box),
      writeClipboard: async (text) => openMain().services.writeClipboard(text),
      notify: async (note) => openMain().services.notify(note),
      userIsAway: async () => openMain().services.userIsAway(),
    },
    async openAppWindow(wanted): Promise<AppWindow> {
      main = await openAppWindow(settings, wanted);
      return main.window;
    },
    openHiddenPage: () => Promise.reject(new Error('Hidden pages are still being built')),
    openSiteWindow: () => Promise.reject(new Error('Site windows are still being built')),
    session: () => Promise.reject(new Error('Sessions are still being built')),
    async siteState(origin) {
      if (!main || main.window.closed) return { origin: new URL(origin).origin, cookies: [], storage: {} };
      return main.siteState(origin);
    },
    async closeAll() {
      await main?.window.close();
    },
  };
}
