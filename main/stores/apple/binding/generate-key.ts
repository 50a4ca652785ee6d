import { serviceHosts } from '../../../settings/service-hosts.ts';
import { connectUrl, connectWindow, reachPage } from '../connect/connect-window.ts';
import type { SiteDriver } from '../site-driver.ts';
import type { Sites } from '../sites.ts';
import { AscBindError } from './bind-error.ts';
import { ascKeyName, createAscApiKey, downloadAscApiKey, listsKey } from './create-key.ts';
import { keysPath, onKeysPage, probe } from './keys-page.ts';
import { ascTeamIdFromPortal, fetchTeamIdFromAsc } from './team-id.ts';
import { type AscWebSession, isSignedOut, readAscWebSession } from './web-session.ts';

export interface KeyMaterial {
  keyId: string;
  issuerId: string;
  p8: string;
  teamId: string | null;
  session: AscWebSession;
}

/** Holds a key from its download until the cloud has it. */
export interface Unsaved {
  key?: Pick<KeyMaterial, 'keyId' | 'issuerId' | 'p8'>;
}

export type OnKeyStep = (step: 'login' | 'keygen' | 'team') => void;

/** Apple has no interface for making an API key, so its page is driven, after the person has signed in. */
export function generateAscApiKey(
  sites: Sites,
  onStep: OnKeyStep,
  signal?: AbortSignal,
  unsaved: Unsaved = {},
): Promise<KeyMaterial> {
  const whenClosed = () => new AscBindError('canceled', 'asc.bindClosed');
  return sites.inWindow({ ...connectWindow, signal, whenClosed }, async (page) => {
    await awaitAscKeysPage(page, onStep);
    onStep('keygen');
    const key = await makeKey(page, unsaved).catch(async (error: unknown) => {
      // Whatever step a sign-out breaks, the page hasn't changed, and trying again helps.
      throw (await isSignedOut(page)) ? new AscBindError('bind_failed', 'asc.signedOut') : error;
    });
    onStep('team');
    const apiKey = { key_id: key.keyId, issuer_id: key.issuerId, p8: key.p8 };
    const teamId = await fetchTeamIdFromAsc(apiKey, (ms) => page.pause(ms));
    return { ...key, teamId: teamId ?? (await ascTeamIdFromPortal(page)) };
  });
}

async function awaitAscKeysPage(page: SiteDriver, onStep: OnKeyStep): Promise<void> {
  const script = onKeysPage(probe, serviceHosts.appStoreConnect, serviceHosts.appleSignIn, keysPath);
  const look = () => page.js(script);
  if (!(await reachPage(page, connectUrl(keysPath), look, () => onStep('login'))))
    throw new AscBindError('login_timeout', 'asc.bindSignInSlow');
}

async function makeKey(page: SiteDriver, unsaved: Unsaved): Promise<Omit<KeyMaterial, 'teamId'>> {
  const session = await readAscWebSession(page);
  if (!session.roles.some((role) => role === 'ADMIN' || role === 'LEGAL'))
    throw new AscBindError('not_admin', 'asc.notAdmin');
  // The page doesn't list a key of another team, or one that was revoked.
  if (!unsaved.key || !(await listsKey(page, unsaved.key.keyId))) {
    const name = ascKeyName(new Date(page.now()));
    const ids = await createAscApiKey(page, name);
    unsaved.key = { ...ids, p8: await downloadAscApiKey(page, name) };
  }
  return { ...unsaved.key, session };
}
