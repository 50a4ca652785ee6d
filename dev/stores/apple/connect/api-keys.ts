/*
 * Serves two kinds of caller. `apiKeyPages` gives a browser the session, the list of keys, a way
 * to add one and its download, while `bundleIds` answers a caller that shows a token signed with
 * such a key. Both rely on `apple.keys`, where the public half appears only on download, so a key
 * that was added but not yet downloaded verifies nothing.
 */
import type { Reply } from '../../../cloud/http/router.ts';
import { json } from '../../../cloud/http/router.ts';
import { type Apple, keyDownload, type Pages, type Visit } from '../apple.ts';
import { team } from '../team.ts';
import { verifiedClaims } from '../verify-token.ts';
import { keysPage } from './keys-page.ts';

/** Who is signed in, and the team's API keys. */
export const apiKeyPages =
  (apple: Apple): Pages =>
  async ({ method, url: { pathname }, locale, body }) => {
    if (pathname === '/olympus/v1/session')
      return json({ roles: apple.roles, user: team.user, provider: { name: team.name } });
    if (pathname === '/access/integrations/api') return keysPage(locale, apple.keys.list('api'));
    if (pathname === '/keys' && method === 'POST') return json(await apple.keys.add('api', body), 201);
    const id = /^\/keys\/(\w+)$/.exec(pathname)?.[1];
    return id ? keyDownload(apple, id) : undefined;
  };

const longestTokenSeconds = 20 * 60;

/** The one call of App Store Connect's interface that the application makes itself. */
export function bundleIds(apple: Apple, { headers }: Visit): Reply {
  const { iss, aud, exp } = verifiedClaims(headers.authorization, apple.keys.list('api')) ?? {};
  // Without `exp` this is NaN, which fails both comparisons below, so the token is refused.
  const left = Number(exp) - Date.now() / 1000;
  const good =
    iss === team.issuerId && aud === 'appstoreconnect-v1' && left > 0 && left <= longestTokenSeconds;
  return good && apple.takesTokens
    ? json({ data: [{ type: 'bundleIds', attributes: { seedId: team.id } }] })
    : json({ errors: [{ code: 'NOT_AUTHORIZED' }] }, 401);
}
