/*
 * Gets a push key for a team through the portal's list of keys. The page is read until it shows
 * the right team; then each listed id is looked up with `findP8`, and the first with a private
 * text is used without creating anything. Otherwise a new key is made in the same window, if the
 * team still has room. Errors thrown on the way come back as the outcome of `inPortal`.
 */
import { textsOf } from '../../../../common/formats/json-shape.ts';
import { sourceOf } from '../../../../common/source-of.ts';
import { asObject } from '../../../../shared/as-object.ts';
import type { PushKeyMaterial } from '../../../cloud/endpoints/stores.ts';
import { appText } from '../../../settings/language.ts';
import { isAppleId } from '../../apple/sign-token.ts';
import type { SiteDriver } from '../../apple/site-driver.ts';
import type { Sites } from '../../apple/sites.ts';
import { listed, pushText } from '../messages/push-messages.ts';
import { createPushKey } from './create-push-key.ts';
import { keysListProbe } from './in-page.ts';
import { askForTeam, asksToSignIn, awaitPortalPage, inPortal, type PortalOutcome } from './portal-window.ts';

const mostKeysOfTeam = 2;

/** A push key of the team: one whose private text is at hand, else a new one. */
export function obtainPushKey(
  sites: Sites,
  askedTeam: string | null,
  findP8: (keyId: string) => Promise<string | undefined>,
): Promise<PortalOutcome<{ key: PushKeyMaterial }>> {
  return inPortal(sites, { title: appText('apple.keyWindowTitle') }, async (page) => {
    const { team, ids } = await awaitPortalKeysList(page, askedTeam);
    // The asked team comes first. The page's team may be null, and without either the key couldn't
    // be stored with its team.
    const teamId = askedTeam ?? team;
    if (!teamId) throw new Error(pushText('portal.noTeam'));
    for (const keyId of ids) {
      const p8 = await findP8(keyId);
      if (p8) return { key: { keyId, teamId, p8 } };
    }
    // Checked before the form is opened: with two keys listed and neither text at hand, the person
    // learns which ids take the places.
    if (ids.length >= mostKeysOfTeam) throw new Error(pushText('portal.twoKeys', { ids: listed(ids) }));
    return { key: { ...(await createPushKey(page)), teamId } };
  });
}

async function awaitPortalKeysList(page: SiteDriver, askedTeam: string | null) {
  const list = await awaitPortalPage(page, '/account/resources/authkeys/list', async () => {
    // The address is looked at first, so no script is run on a sign-in page.
    const answer = asksToSignIn(page) ? 'LOGIN' : await page.js(sourceOf(keysListProbe));
    if (answer === 'LOGIN' || answer === 'wait') return undefined;
    const read = readKeysList(answer);
    // A list without a readable team is accepted even if a team was asked for; only a different
    // one leads to the banner and another round.
    if (!askedTeam || !read.team || read.team === askedTeam) return read;
    await askForTeam(page, askedTeam);
    return undefined;
  });
  if (!list) throw new Error(pushText('portal.keyLoginTimeout'));
  return list;
}

/** The ids become names of files, so the page's word isn't taken for their form. */
function readKeysList(answer: string): { team: string | null; ids: string[] } {
  try {
    const { team, ids } = asObject(JSON.parse(answer)) ?? {};
    // A team of the wrong form becomes null, and such ids are dropped, so one odd row doesn't
    // spoil the rest.
    return { team: isAppleId(team) ? team : null, ids: textsOf(ids).filter(isAppleId) };
  } catch {
    throw new Error(pushText('portal.unreadableList'));
  }
}
