import type { Protocol } from 'devtools-protocol';
import type { RunningBrowser } from '../../browser-link.ts';
import type { Cookie, SiteState } from '../../windows.ts';
import { runOnEmptyPage } from './empty-page.ts';

/** What the browser keeps for one origin, in one of its contexts or in the profile itself. */
export async function readSiteState(
  browser: RunningBrowser,
  origin: string,
  context?: string,
): Promise<SiteState> {
  const { cookies } = await browser.root.send('Storage.getCookies', { browserContextId: context });
  const host = new URL(origin).hostname;
  const script = 'Object.fromEntries(Object.entries(localStorage))';
  return {
    origin: new URL(origin).origin,
    cookies: cookies.filter((cookie) => reaches(cookie.domain, host)).map(plainCookie),
    storage: await runOnEmptyPage(browser, new URL('/', origin).href, script, { context }),
  };
}

export async function writeSiteState(
  browser: RunningBrowser,
  state: SiteState,
  context?: string,
): Promise<void> {
  const { origin, cookies, storage } = state;
  await writeCookies(
    browser,
    cookies.map((cookie) => (cookie.domain ? cookie : { ...cookie, url: origin })),
    context,
  );
  if (Object.keys(storage).length === 0) return;
  const script = `for (const [key, value] of Object.entries(${JSON.stringify(storage)})) localStorage.setItem(key, value)`;
  await runOnEmptyPage(browser, new URL('/', origin).href, script, { context });
}

export async function writeCookies(
  browser: RunningBrowser,
  cookies: (Cookie & { url?: string })[],
  context?: string,
): Promise<void> {
  if (cookies.length > 0)
    await browser.root.send('Storage.setCookies', { cookies, browserContextId: context });
}

function reaches(domain: string, host: string): boolean {
  const name = domain.replace(/^\./, '');
  return host === name || (domain.startsWith('.') && host.endsWith(`.${name}`));
}

export function plainCookie(cookie: Protocol.Network.Cookie): Cookie {
  const { name, value, domain, path, secure, httpOnly, sameSite, expires } = cookie;
  // -1: gone with the browser.
  return { name, value, domain, path, secure, httpOnly, sameSite, ...(expires >= 0 && { expires }) };
}
