import type { RunningBrowser } from '../../browser-link.ts';
import type { SiteState, WebSession } from '../../windows.ts';
import { plainCookie, writeSiteState } from '../site-state.ts';
import type { HiddenBrowser } from './hidden-browser.ts';

/** Made in the browser at first need, and again when the browser has been away meanwhile. */
export class HiddenSession implements WebSession {
  #browser: HiddenBrowser;
  #onlyOrigin: string | undefined;
  #context: { of: RunningBrowser; id: Promise<string> } | undefined;
  /** What a new browser needs to be told. */
  #kept: SiteState[] = [];
  #forget: () => void;

  constructor(browser: HiddenBrowser, onlyOrigin: string | undefined, onEnd: () => void) {
    this.#browser = browser;
    this.#onlyOrigin = onlyOrigin;
    const stopSaving = browser.beforeRest((running) => this.#save(running));
    this.#forget = () => {
      stopSaving();
      onEnd();
    };
  }

  context(browser: RunningBrowser): Promise<string> {
    if (this.#context?.of !== browser) this.#context = { of: browser, id: this.#create(browser) };
    return this.#context.id;
  }

  async put(state: SiteState): Promise<void> {
    await this.#browser.use(async (browser) => {
      await writeSiteState(browser, state, await this.context(browser));
    });
    this.#kept = [...this.#kept.filter(({ origin }) => origin !== state.origin), state];
  }

  /** A new context is the only one that surely holds nothing of the old. */
  async clear(): Promise<void> {
    this.#kept = [];
    const context = this.#context;
    this.#context = undefined;
    if (!context) return;
    const browserContextId = await context.id;
    // A browser that has gone took it along.
    await context.of.root.send('Target.disposeBrowserContext', { browserContextId }).catch(() => {});
  }

  async end(): Promise<void> {
    this.#forget();
    await this.clear();
  }

  async #create(browser: RunningBrowser): Promise<string> {
    // Everything but that origin meets a proxy that doesn't exist; it is the only wall that stops web sockets too.
    const wall = this.#onlyOrigin && {
      proxyServer: 'http://127.0.0.1:1',
      proxyBypassList: `<-loopback>,${new URL(this.#onlyOrigin).host}`,
    };
    const { browserContextId } = await browser.root.send('Target.createBrowserContext', {
      disposeOnDetach: true,
      ...wall,
    });
    for (const state of this.#kept) await writeSiteState(browser, state, browserContextId);
    return browserContextId;
  }

  async #save(browser: RunningBrowser): Promise<void> {
    if (this.#context?.of !== browser) return;
    const browserContextId = await this.#context.id;
    const { cookies } = await browser.root.send('Storage.getCookies', { browserContextId });
    const storage = this.#kept.map((state) => ({ ...state, cookies: [] }));
    this.#kept = [...storage, { origin: '', cookies: cookies.map(plainCookie), storage: {} }];
  }
}
