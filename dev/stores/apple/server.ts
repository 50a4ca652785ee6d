/*
 * Turns each request into a `Visit` and picks who answers by its origin: the sign-in, the call for
 * bundle ids, or a site whose handlers are tried in order until one replies. The sites require the
 * cookie that the sign-in sets, while the call for bundle ids brings a token instead. What nobody
 * answers becomes a 404.
 */
import { createServer, type IncomingMessage, type Server } from 'node:http';
import { text } from 'node:stream/consumers';
import { acceptedLanguage } from '../../cloud/http/language.ts';
import { json, Reply, redirect } from '../../cloud/http/router.ts';
import { signInPage } from '../pages.ts';
import { appleOrigins, sharedDomain } from './addresses.ts';
import type { Apple, Pages, Visit } from './apple.ts';
import { apiKeyPages, bundleIds } from './connect/api-keys.ts';
import { appPages } from './connect/apps.ts';
import { privacyPages } from './connect/privacy.ts';
import { resolutionCenter } from './connect/resolution-center.ts';
import { accountPage } from './portal/account-page.ts';
import { identifiers } from './portal/identifiers.ts';
import { keysPages } from './portal/keys-pages.ts';

const { appStoreConnect, appleDeveloper, appleSignIn } = appleOrigins;

/** Apple's sites, told apart by their host names. It doesn't listen yet. */
export function appleServer(apple: Apple): Server {
  const sites = new Map<string, Pages[]>([
    [appleDeveloper, [accountPage, keysPages(apple), identifiers(apple)]],
    [appStoreConnect, [apiKeyPages(apple), appPages(apple), privacyPages(apple), resolutionCenter(apple)]],
  ]);
  const cookie = () => `stand-in=${apple.session}`;

  function signIn({ method, url, locale }: Visit): Reply {
    if (method !== 'POST') return signInPage(locale, url.href);
    const back = URL.parse(url.searchParams.get('back') ?? '');
    // Leads back only to one of the sites above. `URL.parse` returns null for an unusable address,
    // which then leads to App Store Connect.
    return redirect(back && sites.has(back.origin) ? back.href : appStoreConnect, {
      'set-cookie': `${cookie()}; Domain=${sharedDomain}; Path=/; HttpOnly; Max-Age=31536000`,
    });
  }

  async function answer(visit: Visit): Promise<Reply | undefined> {
    const { url, headers } = visit;
    if (url.origin === appleSignIn) return signIn(visit);
    if (url.hostname === '127.0.0.1' && url.pathname === '/v1/bundleIds') return bundleIds(apple, visit);
    const site = sites.get(url.origin);
    if (!site) return undefined;
    // A page being opened is sent to sign in and carries its address along for the way back; a
    // script's request gets a plain 401.
    if (!headers.cookie?.split('; ').includes(cookie()))
      return headers['sec-fetch-mode'] === 'navigate'
        ? redirect(`${appleSignIn}/signin?${new URLSearchParams({ back: url.href })}`)
        : json({}, 401);
    for (const pages of [apple.intercept, ...site]) {
      const reply = await pages?.(visit);
      if (reply) return reply;
    }
    return undefined;
  }

  return createServer(async (request, response) => {
    const answered = visitOf(request).then(answer);
    // Catches errors from reading the request as well as from answering it; otherwise the browser
    // would wait for a reply that never comes.
    const reply =
      (await answered.catch((error: unknown) => new Reply(500, {}, String(error)))) ?? json({}, 404);
    response.writeHead(reply.status, { 'cache-control': 'no-store', ...reply.headers }).end(reply.body);
  });
}

/**
 * The origin is taken from the `Host` header, so a site is recognised only when that header names
 * no port other than the default. The body is read here in full, as a stream can be consumed only
 * once.
 */
async function visitOf(request: IncomingMessage): Promise<Visit> {
  const { method = 'GET', headers, url } = request;
  return {
    method,
    headers,
    url: new URL(`http://${headers.host}${url}`),
    locale: acceptedLanguage(headers['accept-language']),
    body: await text(request),
  };
}
