/*
 * Shows the form for a new app and takes what it posts. A new name is stored and answered with the
 * app's page; a name already taken brings the form back, filled with what was posted.
 */
import { randomInt } from 'node:crypto';
import { redirect } from '../../../cloud/http/router.ts';
import { Kept } from '../../../cloud/kept.ts';
import { appPage, newAppPage } from '../../pages.ts';
import type { Apple, Pages } from '../apple.ts';

const fields = ['name', 'bundleId', 'locale', 'sku'];

/** The form for a new app. No two apps may share a name. */
export function appPages(apple: Apple): Pages {
  const kept = new Kept<{ names: string[] }>(
    apple.folder,
    'stand-in-apple-apps',
    { names: [] },
    { names: ['string'] },
  );
  return async ({ method, url, locale, body }) => {
    if (url.pathname === '/') return redirect('/apps');
    if (url.pathname !== '/apps') return undefined;
    if (method !== 'POST') return newAppPage(locale, fields);
    const posted = Object.fromEntries(new URLSearchParams(body));
    const { name = '' } = posted;
    if (kept.value.names.includes(name)) return newAppPage(locale, fields, posted, name);
    // No `await` stands between the check above and this change, so no other request gets in
    // between.
    kept.change(({ names }) => names.push(name));
    await kept.saved();
    return appPage(locale, name, String(randomInt(1e9, 1e10)));
  };
}
