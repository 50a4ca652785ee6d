import type { RunningBrowser } from '../../browser-link.ts';
import type { SiteState, WebSession, WebSessionOptions } from '../../windows.ts';
import { writeSiteState } from '../pages/site-state.ts';
import type { HiddenBrowser } from './hidden-browser.ts';

/** Made in the browser at first need, and again, empty, when the browser has been away meanwhile. */
export class HiddenSession implements WebSession {
  #browser: HiddenBrowser;
  #reach: WebSessionOptions;
  #context: { of: RunningBrowser; id: Promise<string> } | undefined;
  #onEnd: () => void;

  constructor(browser: HiddenBrowser, reach: WebSessionOptions, onEnd: () => void) {
    this.#browser = browser;
    this.#reach = reach;
    this.#onEnd = onEnd;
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
  }

  async end(): Promise<void> {
    this.#onEnd();
    const context = this.#context;
    this.#context = undefined;
    if (!context) return;
    const { of, id } = context;
    // A browser that has gone took it along.
    await id
      .then((browserContextId) => of.root.send('Target.disposeBrowserContext', { browserContextId }))
      .catch(() => {});
  }

  async #create(browser: RunningBrowser): Promise<string> {
    const { browserContextId } = await browser.root.send('Target.createBrowserContext', {
      disposeOnDetach: true,
      ...proxyFor(this.#reach),
    });
    return browserContextId;
  }
}

const proxyFor = ({ proxy }: WebSessionOptions) =>
  proxy ? { proxyServer: proxy, proxyBypassList: '<-loopback>' } : undefined;
