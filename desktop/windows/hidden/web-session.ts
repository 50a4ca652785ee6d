import type { RunningBrowser } from '../../browser-link.ts';
import type { SiteState, WebSession, WebSessionOptions } from '../../windows.ts';
import { plainCookie, writeSiteState } from '../pages/site-state.ts';
import type { HiddenBrowser } from './hidden-browser.ts';

/** Made in the browser at first need, and again when the browser has been away meanwhile. */
export class HiddenSession implements WebSession {
  #browser: HiddenBrowser;
  #reach: WebSessionOptions;
  #context: { of: RunningBrowser; id: Promise<string> } | undefined;
  /** What a new browser needs to be told. */
  #kept: SiteState[] = [];
  #forget: () => void;

  constructor(browser: HiddenBrowser, reach: WebSessionOptions, onEnd: () => void) {
    this.#browser = browser;
    this.#reach = reach;
    const stopSaving = browser.beforeRest((running) => this.#save(running));
    this.#forget = () => {
      stopSaving();
      onEnd();
    };
  }

  context(browser: RunningBrowser): Promise<string> {
    if (this.#context?.of === browser) return this.#context.id;
    const made = { of: browser, id: this.#create(browser) };
    this.#context = made;
    made.id.catch(() => {
      // The next one who asks may have more luck.
      if (this.#context === made) this.#context = undefined;
    });
    return made.id;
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
    const { of, id } = context;
    // A browser that has gone took it along.
    await id
      .then((browserContextId) => of.root.send('Target.disposeBrowserContext', { browserContextId }))
      .catch(() => {});
  }

  async end(): Promise<void> {
    this.#forget();
    await this.clear();
  }

  async #create(browser: RunningBrowser): Promise<string> {
    const { browserContextId } = await browser.root.send('Target.createBrowserContext', {
      disposeOnDetach: true,
      ...proxyFor(this.#reach),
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

const proxyFor = ({ proxy }: WebSessionOptions) =>
  proxy ? { proxyServer: proxy, proxyBypassList: '<-loopback>' } : undefined;
