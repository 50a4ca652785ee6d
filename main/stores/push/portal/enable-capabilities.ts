/*
 * Opens a portal window out of sight, finds the team to work for, and runs the capabilities script
 * there. The team has to be settled first, because the script sends its id with both the read and
 * the change. The script's string becomes either a result or an error, and `inPortal` turns errors
 * into an outcome, so callers check the answer instead of catching.
 */
import { sourceOf } from '../../../../common/source-of.ts';
import { appText } from '../../../settings/language.ts';
import type { SiteDriver } from '../../apple/site-driver.ts';
import type { Sites } from '../../apple/sites.ts';
import { pushText } from '../messages/push-messages.ts';
import { type CapabilityOrder, enableCapabilitiesScript } from './capabilities-script.ts';
import { teamProbe } from './in-page.ts';
import {
  askForTeam,
  asksToSignIn,
  awaitPortalPage,
  inPortal,
  type PortalOutcome,
  tell,
} from './portal-window.ts';

interface CapabilityWish extends Omit<CapabilityOrder, 'teamId'> {
  /** null: the team that the portal shows. */
  teamId: string | null;
  labels: string;
}

/** The window shows itself only when the person has to sign in or to change teams. */
export function enablePortalCapabilities(
  sites: Sites,
  { teamId: askedTeam, bundleRowId, types, labels }: CapabilityWish,
): Promise<PortalOutcome<{ how: string }>> {
  return inPortal(
    sites,
    { title: appText('apple.capsWindowTitle', { labels }), hidden: true },
    async (page) => {
      const teamId = await awaitPortalTeam(page, askedTeam);
      await tell(page, pushText('caps.working', { labels }));
      // The text for a late answer has the script's own `ERR ` form, so the lines below handle a
      // timeout like any other failure.
      const answer = await page.js(enableCapabilitiesScript({ teamId, bundleRowId, types }), {
        limitMs: 60_000,
        late: `ERR ${pushText('caps.stuck')}`,
      });
      const how = /^OK (already|enabled)$/.exec(answer)?.[1];
      if (how) return { how };
      // An `ERR ` without a reason leaves an empty string, which falls through to the general
      // message, as does an answer of another form.
      throw new Error((answer.startsWith('ERR ') && answer.slice(4)) || pushText('caps.noResult'));
    },
  );
}

async function awaitPortalTeam(page: SiteDriver, askedTeam: string | null): Promise<string> {
  const show = async () => {
    if (!page.window.visible) await page.show();
  };
  const team = await awaitPortalPage(page, '/account/resources/identifiers/list', async () => {
    if (asksToSignIn(page)) return show().then(() => undefined);
    // `wait` doesn't match and gives undefined, so polling goes on. `TEAM ` without an id gives an
    // empty string, meaning that the page names no team.
    const shown = /^TEAM (\w*)$/.exec(await page.js(sourceOf(teamProbe)))?.[1];
    if (shown === undefined) return undefined;
    // The shown team wins, then the asked one; with neither, polling goes on. Only when both are
    // known and differ is the person asked to change teams.
    if (!askedTeam || !shown || shown === askedTeam) return shown || askedTeam || undefined;
    await show();
    await askForTeam(page, askedTeam);
    return undefined;
  });
  if (!team) throw new Error(pushText('portal.capsLoginTimeout'));
  return team;
}
