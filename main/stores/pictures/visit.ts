import { randomUUID } from 'node:crypto';
import { sourceOf } from '../../../common/source-of.ts';
import type { HiddenPage, SiteState, Size, Windows } from '../../../desktop/windows.ts';
import { ignoredRequestPattern, localNetworkUrl } from '../../preview/pages/addresses.ts';
import type { Clock } from '../../preview/pages/clock.ts';
import { watchForLoop } from '../../preview/pages/watching/endless-loop.ts';
import { PageTraffic } from '../../preview/pages/watching/page-traffic.ts';

export type PreviewPages = Pick<Windows, 'session' | 'siteState' | 'openHiddenPage'>;

export interface VisitOptions extends Size {
  name: string;
  scale?: number;
  locale?: string;
}

/** A hidden page on a running preview, signed in as the person is there. */
export interface Visit {
  page: HiddenPage;
  traffic: PageTraffic;
  clock: Clock;
  /** Failures of the product's own servers, each as its status or error and its path. */
  serverErrors: string[];
  /** Opens a route with a clean slate and waits until it has all it asks for. */
  load(route: string, patienceMs?: number): Promise<void>;
  settle(patienceMs?: number): Promise<void>;
  run<Arguments extends unknown[], T>(script: (...args: Arguments) => T, ...args: Arguments): Promise<T>;
}

const harmless = new Set(['net::ERR_ABORTED', 'net::ERR_BLOCKED_BY_CLIENT']);

/** Each visit has a session of its own: previews share an origin by turns, and one must not see another's sign-in. */
export async function visitPreview<T>(
  { windows, clock }: { windows: PreviewPages; clock: Clock },
  url: string,
  { name, locale, ...screen }: VisitOptions,
  use: (visit: Visit) => Promise<T>,
): Promise<T> {
  const { origin } = new URL(url);
  await using cleanup = new AsyncDisposableStack();
  const session = await windows.session({ name: `${name}-${randomUUID()}` });
  cleanup.defer(() => session.end().catch(() => {}));
  await session.put(inLanguage(await windows.siteState(origin), locale));
  const traffic = new PageTraffic({ clock });
  const headers = locale ? { 'Accept-Language': `${locale},${locale};q=0.9` } : undefined;
  const page = await windows.openHiddenPage({ ...screen, session, headers, allow: traffic.allow });
  cleanup.defer(() => page.close());
  const hanging = Promise.withResolvers<never>();
  cleanup.defer(watchForLoop(page, hanging.reject));
  traffic.watch(page);
  const serverErrors = watchServers(page);

  const settle = async (timeoutMs = 12_000) => {
    await traffic.waitUntilQuiet({ quietMs: 600, timeoutMs });
    await clock.sleep(1200);
  };
  const used = use({
    ...{ page, traffic, clock, serverErrors, settle },
    async load(route, patienceMs) {
      serverErrors.length = 0;
      traffic.forgetRequests();
      // How the page looks afterwards tells whether that mattered.
      await page.load(`${origin}${route}`, { timeoutMs: 60_000 }).catch(() => {});
      await settle(patienceMs);
    },
    run: (script, ...args) => page.run(sourceOf(script, ...args)),
  });
  return await Promise.race([used, hanging.promise]);
}

function inLanguage(state: SiteState, locale: string | undefined): SiteState {
  if (!locale) return state;
  const others = state.cookies.filter(({ name }) => name !== 'lang');
  return {
    origin: state.origin,
    cookies: [...others, { name: 'lang', value: locale, path: '/' }],
    storage: { ...state.storage, 'app.locale': locale },
  };
}

function watchServers(page: HiddenPage): string[] {
  const errors: string[] = [];
  const note = (what: number | string, url: string) => {
    if (localNetworkUrl.test(url) && !ignoredRequestPattern.test(url))
      errors.push(`${what} ${new URL(url).pathname}`);
  };
  page.on('answered', ({ url, status }) => status >= 500 && note(status, url));
  page.on('failed', ({ url, error }) => !harmless.has(error) && note(error, url));
  return errors;
}

/** The routes to visit, which grow while they are gone through. */
export class RouteList {
  readonly #routes: string[];
  readonly #seen: Set<string>;
  readonly #limit: number;

  constructor(routes: readonly string[], limit: number) {
    this.#seen = new Set(routes.map((route) => route || '/'));
    this.#routes = [...this.#seen];
    this.#limit = limit;
  }

  /** Whether the path was new. */
  see(path: string): boolean {
    return !this.#seen.has(path) && Boolean(this.#seen.add(path));
  }

  add(paths: readonly string[]): void {
    for (const path of paths)
      if (this.#routes.length < this.#limit && this.see(path)) this.#routes.push(path);
  }

  [Symbol.iterator]() {
    return this.#routes.values();
  }
}
