import { sourceOf } from '../../../../common/source-of.ts';
import type { SiteDriver } from '../site-driver.ts';
import { pageChanged } from './bind-error.ts';

/** Who is signed in. What Apple doesn't tell is empty. */
export interface AscWebSession {
  roles: string[];
  firstName: string;
  lastName: string;
  email: string;
  /** The team's name. */
  team: string;
}

const fetchSession = sourceOf(async () => {
  const response = await fetch('/olympus/v1/session', { credentials: 'include' });
  if (!response.ok) return [401, 403].includes(response.status) ? 'signed out' : 'null';
  const { roles, user, provider } = await response.json();
  const text = (value: unknown) => (typeof value === 'string' ? value : '');
  const session: AscWebSession = {
    roles: Array.isArray(roles) ? roles.map(text) : [],
    firstName: text(user?.firstName),
    lastName: text(user?.lastName),
    email: text(user?.emailAddress),
    team: text(provider?.name),
  };
  return JSON.stringify(session);
});

export async function readAscWebSession(page: SiteDriver): Promise<AscWebSession> {
  const isSession = (answer: string) => answer.startsWith('{');
  const answer = await page.until(fetchSession, isSession, 10_000, 1500);
  if (!isSession(answer)) throw pageChanged('asc.noSession');
  return JSON.parse(answer);
}

export const isSignedOut = async (page: SiteDriver): Promise<boolean> =>
  page.onSignInHost || (await page.js(fetchSession)) === 'signed out';
