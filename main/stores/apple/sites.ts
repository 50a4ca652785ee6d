import { sleep } from '../../../common/waiting/sleep.ts';
import type { Windows } from '../../../desktop/windows.ts';
import { type SiteClock, SiteDriver } from './site-driver.ts';

/** The window was closed while its page was being driven. */
export class WindowClosedError extends Error {
  constructor() {
    super('The window has been closed');
  }
}

export interface SiteOptions {
  /** Windows of one profile share its sign-in, which is kept. */
  profile: 'persist:asc' | 'persist:apple-developer';
  title: string;
  hidden?: boolean;
  height?: number;
  /** Closes the window. */
  signal?: AbortSignal;
  /** What the steps fail with once the window is closed; unless told, a `WindowClosedError`. */
  whenClosed?(): Error;
}

/** Apple's sites, in windows of ours. */
export interface Sites {
  /** Opens a window for the work, and closes it afterwards. */
  inWindow<T>(options: SiteOptions, work: (page: SiteDriver) => Promise<T>): Promise<T>;
}

/** Other profiles than the usual ones, and what their browsers are started with. */
export interface SiteBrowsers {
  profilePrefix: string;
  flags: string[];
}

export function createSites(
  windows: Pick<Windows, 'openSiteWindow'>,
  { profilePrefix, flags }: SiteBrowsers = { profilePrefix: '', flags: [] },
  clock: SiteClock = { now: Date.now, sleep },
): Sites {
  return {
    async inWindow(options, work) {
      const { title, hidden, height = 820, signal, whenClosed = () => new WindowClosedError() } = options;
      const profile = profilePrefix + options.profile;
      const window = await windows.openSiteWindow({ profile, flags, title, hidden, width: 1180, height });
      const close = () => window.close().catch((error: unknown) => console.warn('[window]', error));
      signal?.addEventListener('abort', close);
      try {
        if (signal?.aborted) throw whenClosed();
        return await work(new SiteDriver(window, clock, whenClosed));
      } finally {
        signal?.removeEventListener('abort', close);
        await close();
      }
    },
  };
}
