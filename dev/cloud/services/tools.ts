/*
 * Serves the two signed-in lookups: a search is turned into an encyclopedia API query whose hits
 * are reshaped into results, and a fetch hands one address to `fetchPage`. Both count the use
 * after the outside call has succeeded, so a refused lookup costs the user nothing.
 */
import { cutText } from '../../../shared/text/cut-text.ts';
import type { Cloud } from '../cloud.ts';
import { Refusal, type Routes, type Said, textOf } from '../http/router.ts';
import { fetchPage, readablePage } from './fetch-page.ts';

interface EncyclopediaHit {
  title: string;
  snippet: string;
  timestamp?: string;
}

/** What the agent looks up outside: pages by their address, and an open encyclopedia in place of a search engine. */
export function tools(cloud: Cloud): Routes {
  const { accounts, settings, usage } = cloud;
  return {
    'POST /api/tools/search': accounts.signedIn(async ({ body }, user) => {
      const query = cutText(textOf(body.query), 128);
      if (!query) return { results: [] };
      // Missing, zero or unreadable counts become 5, and the rest is clamped to 1 to 10: 2.9 gives
      // 2, -3 gives 1, 50 gives 10.
      const count = Math.min(Math.max(Math.trunc(Number(body.count)) || 5, 1), 10);
      // One Han character is enough for zh; all other queries, Indonesian ones included, go to en.
      const language = /\p{Script=Han}/u.test(query) ? 'zh' : 'en';
      const address = new URL(settings.searchUrl.replace('{language}', language));
      address.search = String(
        new URLSearchParams({
          action: 'query',
          list: 'search',
          format: 'json',
          srsearch: query,
          srlimit: String(count),
        }),
      );
      // A timeout, a failed connection and a body that isn't JSON all end in the same refusal.
      const found = await fetch(address, { signal: AbortSignal.timeout(20_000) })
        .then((response) => response.json() as Promise<{ query?: { search?: EncyclopediaHit[] } }>)
        .catch(() => {
          throw new Refusal(424, texts.noSearch);
        });
      usage.count('web_search', user.id);
      // The page path replaces the API's path and query: "Hong Kong" becomes `/wiki/Hong_Kong` on
      // the host that was searched.
      return {
        results: (found.query?.search ?? []).map(({ title, snippet, timestamp }) => ({
          title,
          url: new URL(`/wiki/${encodeURIComponent(title.replaceAll(' ', '_'))}`, address).href,
          snippet: readablePage(snippet).content,
          date: timestamp,
          site_name: address.hostname,
        })),
      };
    }),
    'POST /api/tools/fetch': accounts.signedIn(async ({ body }, user) => {
      const page = await fetchPage(textOf(body.url), { allowPrivate: settings.fetchPrivatePages });
      usage.count('web_fetch', user.id);
      return page;
    }),
  };
}

const texts = {
  noSearch: {
    zh: '现在没法搜索网页。知道网址的话可以直接打开',
    en: "The web can't be searched right now. A page whose address is known can still be read",
    id: 'Web belum bisa dicari sekarang. Halaman yang alamatnya diketahui tetap bisa dibaca',
  },
} satisfies Record<string, Said>;
