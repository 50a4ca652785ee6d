/*
 * Serves a few small HTML pages per app over local HTTP: the app's privacy text, or a notice that
 * the app is in no store. `addressOf` opens the server when first needed, gives the app a random
 * key and builds an address from port, key and page name. `#answer` goes the other way, from the
 * key in the URL back to the app, and writes the page in the language the request asks for. Both
 * rely on the kept record of port and keys, so an address given out earlier still leads to the
 * same app after a restart.
 */
import { randomBytes } from 'node:crypto';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import { localeTags } from '../../../shared/messages/languages.ts';
import type { StoredApp } from '../apps.ts';
import type { Cloud } from '../cloud.ts';
import { acceptedLanguage, type Spoken } from '../http/language.ts';
import { listenAgain } from '../http/listen.ts';
import type { Said } from '../http/router.ts';
import type { Kept } from '../kept.ts';
import { html } from '../pages/html.ts';

type PageName = 'privacy' | 'test' | 'testflight' | 'console';

/**
 * The pages whose addresses end up in listings, code and invitations. They lie at a lasting port of their own, so
 * they outlive a start and hold nothing of the cloud's secret; each app's are below a key that opens only them.
 */
export class PublicPages {
  readonly #cloud: Cloud;
  /**
   * `port` is absent until a listen has succeeded once; `keys` maps an app's id to the key in its
   * addresses.
   */
  readonly #kept: Kept<{ port?: number; keys: Record<string, string> }>;
  readonly #server = createServer((request, response) => this.#answer(request, response));
  /**
   * Holds the promise rather than the number, so calls that arrive while the server is still
   * opening share one listen.
   */
  #port: Promise<number> | undefined;

  constructor(cloud: Cloud) {
    this.#cloud = cloud;
    this.#kept = cloud.keep('public-pages', { keys: {} }, { 'port?': 'number', keys: { '*': 'string' } });
    // A kept port means that addresses may be out already, so the server opens at once instead of
    // waiting for `addressOf`.
    if (this.#kept.value.port) this.#open().catch((error) => cloud.log(`public pages: ${error}`));
    cloud.onClose(async () => {
      // Lets a listen that is still under way finish first; if none was begun, this passes
      // straight on.
      await this.#port;
      this.#server.close();
      this.#server.closeAllConnections();
    });
  }

  async addressOf({ app }: StoredApp, page: PageName): Promise<string> {
    const port = await this.#open();
    const { keys } = this.#kept.value;
    // The key is made once and then reused, so an app's addresses don't change. Its 24 hex digits
    // fit the `\w+` that `#answer` looks for.
    if (!keys[app.id]) this.#kept.change(() => (keys[app.id] = randomBytes(12).toString('hex')));
    return `http://127.0.0.1:${port}/i/${keys[app.id]}/${page}`;
  }

  /** A port that is taken today stays the one to try at the next start: addresses with it are out. */
  #open(): Promise<number> {
    this.#port ??= listenAgain(this.#server, this.#kept.value.port).then((port) => {
      // Just the first port is recorded. If 5000 is kept and this start ends up on 5001, today's
      // addresses say 5001 while 5000 stays in the record.
      if (!this.#kept.value.port) this.#kept.change((kept) => Object.assign(kept, { port }));
      return port;
    });
    return this.#port;
  }

  #answer({ url = '', headers }: IncomingMessage, response: ServerResponse) {
    // The `\b` makes `testflight` match as a whole: after `test` the next letter is no word
    // boundary, so the pattern moves on to the longer name. A URL that doesn't fit leaves key and
    // page undefined, and no app is found.
    const [, key, page] = /^\/i\/(\w+)\/(privacy|test|testflight|console)\b/.exec(url) ?? [];
    const [appId = ''] = Object.entries(this.#kept.value.keys).find(([, one]) => one === key) ?? [];
    const name = this.#cloud.apps.find(appId)?.app.name;
    const locale = acceptedLanguage(headers['accept-language']);
    const standIn = texts.noStore[locale].replace(
      '{store}',
      page === 'testflight' ? 'TestFlight' : 'Google Play',
    );
    const text = page === 'privacy' ? this.#cloud.releases.of(appId).privacyText : standIn;
    const local = /^(127\.0\.0\.1|localhost):\d+$/.test(headers.host ?? '');
    // An unknown key, an app without a privacy text and a foreign host all get the same bare 404.
    if (!name || !text || !local) return void response.writeHead(404).end();
    response.writeHead(200, { 'content-type': 'text/html; charset=utf-8', 'cache-control': 'no-store' });
    response.end(pageOf(`${name} · ${texts[page === 'privacy' ? page : 'standIn'][locale]}`, text, locale));
  }
}

/**
 * A run of line breaks counts as one paragraph break, so "a\n\nb" gives two paragraphs with no
 * empty one between.
 */
const pageOf = (title: string, text: string, locale: Spoken): string =>
  html`<!doctype html>
<html lang="${localeTags[locale]}">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>${title}</title>
<style>
  :root { color-scheme: light dark; font: 16px/1.6 system-ui, sans-serif }
  body { max-width: 40rem; margin: 4rem auto; padding: 0 1.5rem }
  aside { padding: 0.75rem 1rem; border: 1px solid; border-radius: 8px }
</style>
<aside>${texts.onlyHere[locale]}</aside>
<h1>${title}</h1>
${text.split(/\n+/).map((line) => html`<p>${line}</p>`)}
</html>`.text;

const texts = {
  privacy: { zh: '隐私政策', en: 'Privacy policy', id: 'Kebijakan privasi' },
  standIn: { zh: '模拟商店', en: 'Stand-in store', id: 'Toko tiruan' },
  onlyHere: {
    zh: '这个页面只有这台电脑能打开，应用商店看不到。',
    en: 'Only this computer can open this page. No store can see it.',
    id: 'Hanya komputer ini yang bisa membuka halaman ini. Toko aplikasi tidak bisa melihatnya.',
  },
  noStore: {
    zh: '这个 App 不在 {store} 上。本机云端只是把发布的每一步演一遍：测试员、审核和上架都是模拟的，没有人能从这里安装。',
    en: "This app isn't in {store}. The local cloud only acts out the steps of a release: testers, reviews and the release itself are made up, and nobody can install from here.",
    id: 'App ini tidak ada di {store}. Cloud lokal hanya menirukan langkah-langkah rilis: penguji, peninjauan, dan rilisnya hanyalah tiruan, dan tidak ada yang bisa memasang dari sini.',
  },
} satisfies Record<string, Said>;
