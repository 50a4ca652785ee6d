import { join } from 'node:path';
import { after } from '../../../common/waiting/sleep.ts';
import { startBrowser } from '../../browser/start.ts';
import type { BrowserSession, RunningBrowser } from '../../browser-link.ts';
import { waitForEnd } from '../pages/page-actions.ts';
import { refuseWindow } from '../refuse-window.ts';

/** It takes some 300 MB and is back within a second. */
const closesAfterMs = 5 * 60_000;

export interface HiddenBrowserOptions {
  profiles: string;
  languages: string[];
  idleMs?: number;
  onStarted(browser: RunningBrowser): void;
}

/** A page between its creation and the news of it. */
interface Opening extends PromiseWithResolvers<BrowserSession> {
  root: BrowserSession;
}

/** The windowless browser of all hidden pages. It starts at first need and stops when it has been idle for long. */
export class HiddenBrowser {
  #options: HiddenBrowserOptions;
  #running: Promise<RunningBrowser> | undefined;
  #pages = new Map<string, Opening>();
  #frameOwners = new Map<string, (frame: BrowserSession) => void>();
  #users = 0;
  #stopWaiting = () => {};

  constructor(options: HiddenBrowserOptions) {
    this.#options = options;
  }

  /** Keeps the browser running while `work` is under way. */
  async use<T>(work: (browser: RunningBrowser) => Promise<T>): Promise<T> {
    const release = this.#hold();
    try {
      return await work(await this.#start());
    } finally {
      release();
    }
  }

  /** An empty page, which keeps the browser running. `onFrame` hears of its frames before they load. */
  async openPage(context: string, onFrame: (frame: BrowserSession) => void) {
    return this.use(async ({ root }) => {
      const created = await root.send('Target.createTarget', {
        url: 'about:blank',
        browserContextId: context,
      });
      const id = created.targetId;
      const session = await this.#page(id, root).promise;
      this.#frameOwners.set(id, onFrame);
      waitForEnd(session).then(this.#hold());
      return { id, session, close: () => root.send('Target.closeTarget', { targetId: id }) };
    });
  }

  async close(): Promise<void> {
    this.#stopWaiting();
    const running = this.#running;
    this.#running = undefined;
    await (await running?.catch(() => undefined))?.close();
  }

  #hold(): () => void {
    this.#users += 1;
    this.#stopWaiting();
    return () => {
      this.#users -= 1;
      if (this.#users > 0) return;
      this.#stopWaiting = after(this.#options.idleMs ?? closesAfterMs, () => this.close());
    };
  }

  #start(): Promise<RunningBrowser> {
    this.#running ??= this.#launch().catch((error) => {
      this.#running = undefined;
      throw error;
    });
    return this.#running;
  }

  async #launch(): Promise<RunningBrowser> {
    const browser = await startBrowser({
      profileFolder: join(this.#options.profiles, 'hidden'),
      windowless: true,
      languages: this.#options.languages,
      extraFlags: [
        '--no-startup-window',
        '--hide-scrollbars',
        '--mute-audio',
        '--password-store=basic',
        '--use-mock-keychain',
      ],
    });
    browser.exited.then(async () => {
      if ((await this.#running?.catch(() => undefined)) === browser) this.#running = undefined;
    });
    const { root } = browser;
    // Once for all pages: what waits for a browser's end is kept until then.
    root.gone.then(() => {
      for (const page of this.#pages.values())
        if (page.root === root) page.reject(new Error('The browser has been closed'));
    });
    browser.onAttached(async (session, target) => {
      if (target.opener && target.kind === 'page') await refuseWindow(root, session, target);
      else if (target.kind === 'frame') this.#frameOwners.get(target.page)?.(session);
      else {
        this.#page(target.id, root).resolve(session);
        waitForEnd(session).then(() => {
          this.#pages.delete(target.id);
          this.#frameOwners.delete(target.id);
        });
      }
    });
    this.#options.onStarted(browser);
    return browser;
  }

  /** The answer to a page's creation and the news of it may come in either order. */
  #page(id: string, root: BrowserSession): Opening {
    const page = this.#pages.get(id) ?? { ...Promise.withResolvers<BrowserSession>(), root };
    this.#pages.set(id, page);
    return page;
  }
}
