import { serviceHosts } from '../../../settings/service-hosts.ts';
import type { SiteDriver } from '../site-driver.ts';

/** All windows of App Store Connect share a profile, so that one sign-in serves them all. */
export const connectWindow = { profile: 'persist:asc', title: 'App Store Connect' } as const;

export const connectUrl = (path: string) => `${serviceHosts.appStoreConnect}${path}`;

const signInLimitMs = 15 * 60_000;

/**
 * Opens a page and looks until that answers `ready`; false when nobody signs in. At the first `login` the window
 * shows itself, and from `elsewhere` the page is opened again.
 */
export async function reachPage(
  page: SiteDriver,
  url: string,
  look: () => Promise<string>,
  onSignIn = () => {},
): Promise<boolean> {
  let asked = false;
  const isReached = async () => {
    const found = await look();
    if (found === 'elsewhere') await page.load(url);
    if (found === 'login' && !asked) {
      asked = true;
      onSignIn();
      await page.show();
    }
    return found === 'ready' || undefined;
  };
  await page.load(url);
  return (await page.poll(isReached, signInLimitMs, 1500)) === true;
}

/** The reason in a page script's answer. */
export const reasonIn = (answer: string) => answer.replace(/^ERR\s*/, '');
