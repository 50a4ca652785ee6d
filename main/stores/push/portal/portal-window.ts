/*
 * Holds what all visits to Apple's portal share: the window with its lasting profile, the wait for
 * a page, and the banner that talks to the person. Work runs inside `inPortal`, loads its page
 * through `awaitPortalPage`, and throws on failure, which becomes an answer at the edge.
 */
import { sourceOf } from '../../../../common/source-of.ts';
import { messageOf } from '../../../operations/errors.ts';
import { serviceHosts } from '../../../settings/service-hosts.ts';
import type { SiteDriver } from '../../apple/site-driver.ts';
import { type Sites, WindowClosedError } from '../../apple/sites.ts';
import { pushText } from '../messages/push-messages.ts';
import { showBanner } from './in-page.ts';

/**
 * Callers tell the cases apart by the property, so a result must not have one named `error` or
 * `canceled`.
 */
export type PortalOutcome<Done> = Done | { error: string } | { canceled: true };

/**
 * Ten minutes, since a person may have to sign in meanwhile.
 */
const signInLimitMs = 600_000;

/** Whatever goes wrong in the window is answered, never thrown. */
export function inPortal<Done extends object>(
  sites: Sites,
  look: { title: string; hidden?: boolean },
  work: (page: SiteDriver) => Promise<Done>,
): Promise<PortalOutcome<Done>> {
  return sites
    .inWindow({ ...look, profile: 'persist:apple-developer' }, work)
    .catch((error: unknown) =>
      error instanceof WindowClosedError ? { canceled: true as const } : { error: messageOf(error) },
    );
}

export const loadPortalPage = (page: SiteDriver, path: string) =>
  page.load(serviceHosts.appleDeveloper + path);

export const asksToSignIn = (page: SiteDriver): boolean =>
  page.onSignInHost || page.window.url.includes('signin');

/** Reads a page of the portal until it answers. Signing in and changing teams lead elsewhere, so it is loaded again. */
export async function awaitPortalPage<T>(
  page: SiteDriver,
  path: string,
  read: () => Promise<T | undefined>,
): Promise<T | undefined> {
  const hasStrayed = () => {
    const url = URL.parse(page.window.url);
    // While a page loads or the person signs in, nothing counts as astray; loading again would
    // interrupt them.
    if (url?.origin !== serviceHosts.appleDeveloper || page.window.loading || asksToSignIn(page))
      return false;
    // For the path `/account/resources/authkeys/list`, a landing on `/account` is astray, but an
    // address that goes on from the list isn't.
    return url.pathname.startsWith('/account') && !url.pathname.startsWith(path);
  };
  await loadPortalPage(page, path);
  // Gives undefined when the limit runs out, and each caller has its own message for that.
  return page.poll(
    async () => {
      if (hasStrayed()) await loadPortalPage(page, path);
      return read();
    },
    signInLimitMs,
    2_000,
  );
}

export const tell = (page: SiteDriver, text: string) => page.js(sourceOf(showBanner, text));

export const askForTeam = (page: SiteDriver, teamId: string) =>
  tell(page, pushText('portal.switchTeam', { teamId }));
