import { join } from 'node:path';
import { pollUntil } from '../../../common/waiting/poll-until.ts';
import { makeQueue } from '../../../common/waiting/queue.ts';
import { within } from '../../../common/waiting/within.ts';
import { openAnotherWindow, startBrowser } from '../../browser/start.ts';
import type { BrowserSession, RunningBrowser } from '../../browser-link.ts';
import { Listeners } from '../../listeners.ts';
import type { CaughtDownload, Cookie, SiteWindow, Size } from '../../windows.ts';
import { answerDialogs, type Settings, unseenFlags } from '../display.ts';
import { NativeWindow } from '../native-window.ts';
import { type Download, keepForUser, watchDownloads } from '../pages/downloads.ts';
import { opening, titledPage, untilTitled } from '../pages/empty-page.ts';
import { Frames } from '../pages/frames.ts';
import { type Loads, runAsPerson, waitForEnd, watchLoads } from '../pages/page-actions.ts';
import { plainCookie, writeCookies } from '../pages/site-state.ts';
import { cacheOf, checkRoom, downloadsOf, removeTraces, takeText } from './caught-downloads.ts';

interface Page {
  session: BrowserSession;
  id: string;
  frames: Frames;
  loads: Loads;
  loading: boolean;
}

interface Site extends Size {
  title: string;
  visible: boolean;
  closed: boolean;
  listeners: Listeners<{ closed: undefined }>;
  /** Another one after the profile's browser has changed between visible and windowless. */
  page: Page | undefined;
}

/** A browser writes its sign-ins down as it ends, so it isn't hurried. */
const closingMs = 20_000;

export const siteProfilesIn = ({ profiles }: Settings) => join(profiles, 'sites');

/**
 * The windows of one kept profile. Its browser has windows while one of them is to be seen and none otherwise, so
 * that hidden pages run at full speed; in between it starts anew with the same sign-ins and addresses.
 */
export class SiteProfile {
  #folder: string;
  #flags: string[];
  #settings: Settings;
  #browser: RunningBrowser | undefined;
  /** The page that a browser starts with has no window of ours yet. */
  #firstIsFree = false;
  #arrived: Page[] = [];
  #sites = new Set<Site>();
  #catches = new Set<(download: Download) => void>();
  #hasCaught = false;
  /** Those of the last browser, for the next: the ones without an end would otherwise have gone with it. */
  #cookies: Cookie[] = [];
  /** Changes of the browser and of its windows, one at a time. */
  #inTurn = makeQueue();

  constructor(name: string, flags: string[], settings: Settings) {
    this.#folder = join(siteProfilesIn(settings), name.replace(/[^\w.-]/g, '_'));
    this.#flags = flags;
    this.#settings = settings;
  }

  async open({
    title,
    width,
    height,
    hidden = false,
  }: Size & { title: string; hidden?: boolean }): Promise<SiteWindow> {
    const site: Site = {
      ...{ title, width, height, visible: !hidden, closed: false, page: undefined },
      listeners: new Listeners(),
    };
    this.#sites.add(site);
    try {
      await this.#inTurn(async () => {
        await this.#matchBrowser();
        await this.#openPage(site);
      });
    } catch (error) {
      this.#sites.delete(site);
      throw error;
    }
    return this.#windowOf(site);
  }

  async closeAll(): Promise<void> {
    await Promise.all([...this.#sites].map((site) => this.#close(site)));
  }

  /** Starts the browser, or starts it in its other form when a window is to be seen or none is any more. */
  async #matchBrowser(): Promise<void> {
    const windowless = this.#settings.unseen || ![...this.#sites].some(({ visible }) => visible);
    const old = this.#browser;
    if (old?.windowless === windowless) return;

    await this.#rememberCookies();
    const moving = [...this.#sites].flatMap((site) => (site.page ? [{ site, url: urlOf(site.page) }] : []));
    this.#browser = undefined;
    for (const { site } of moving) site.page = undefined;
    await old?.close(closingMs);

    try {
      this.#browser = await this.#startBrowser(windowless, [...this.#sites][0]?.title ?? '');
      await writeCookies(this.#browser, this.#cookies.splice(0));
      for (const { site, url } of moving) {
        const page = await this.#openPage(site);
        // An address that fails now shows what it would have shown before: the browser's own page about it.
        if (url.startsWith('http')) await page?.loads.go(url).catch(() => {});
      }
    } catch (error) {
      for (const { site } of moving) this.#end(site);
      throw error;
    }
  }

  async #rememberCookies(): Promise<void> {
    const kept = await this.#browser?.root.send('Storage.getCookies');
    if (kept) this.#cookies = kept.cookies.map(plainCookie);
  }

  async #startBrowser(windowless: boolean, title: string): Promise<RunningBrowser> {
    const browser = await startBrowser({
      profileFolder: this.#folder,
      windowless,
      languages: this.#settings.languages,
      firstPage: titledPage(title),
      extraFlags: [
        '--class=Tova',
        `--disk-cache-dir=${cacheOf(this.#folder)}`,
        ...(windowless ? unseenFlags : []),
        ...this.#flags,
      ],
    });
    this.#firstIsFree = true;
    this.#arrived = [];
    browser.onAttached(async (session, target) => {
      if (target.kind !== 'page' || target.opener) return;
      this.#arrived.push(this.#watchPage(browser, session, target.id));
    });
    await watchDownloads(browser.root, downloadsOf(this.#folder), (download) => this.#receive(download));
    return browser;
  }

  #watchPage(browser: RunningBrowser, session: BrowserSession, id: string): Page {
    const frames = new Frames(id, () => {});
    const page: Page = { session, id, frames, loads: watchLoads(session, id), loading: false };
    frames.watch(session);
    session.on('Page.frameStartedLoading', ({ frameId }) => {
      if (frameId === id) page.loading = true;
    });
    session.on('Page.frameStoppedLoading', ({ frameId }) => {
      if (frameId === id) page.loading = false;
    });
    session.on('Page.lifecycleEvent', ({ name, frameId }) => {
      if (frameId === id && name === 'load') page.loading = false;
    });
    if (browser.windowless) answerDialogs(session, this.#settings.answerDialog);
    return page;
  }

  async #openPage(site: Site): Promise<Page | undefined> {
    const browser = this.#browser;
    if (!browser || site.closed) return undefined;
    if (this.#firstIsFree) this.#firstIsFree = false;
    else if (browser.windowless)
      await browser.root.send('Target.createTarget', { url: titledPage(site.title) });
    else openAnotherWindow(this.#folder, titledPage(site.title));
    const page = await pollUntil(() => this.#arrived.shift(), opening);
    if (!page) throw new Error('The window did not open');
    await untilTitled(page.session);
    site.page = page;
    waitForEnd(page.session).then(() => {
      if (site.page === page) this.#end(site);
    });
    await this.#place(site, page, browser);
    return page;
  }

  async #place({ width, height, visible }: Site, page: Page, { root, windowless }: RunningBrowser) {
    const native = await NativeWindow.of(root, page.id);
    await native.setBounds({ width, height });
    if (!windowless && !visible) await native.minimise();
  }

  async #setVisible(site: Site, visible: boolean): Promise<void> {
    site.visible = visible;
    await this.#inTurn(async () => {
      await this.#matchBrowser();
      const browser = this.#browser;
      if (!site.page || !browser || browser.windowless) return;
      const native = await NativeWindow.of(browser.root, site.page.id);
      if (!visible) return native.minimise();
      await native.restore();
      await site.page.session.send('Page.bringToFront');
    });
  }

  async #close(site: Site): Promise<void> {
    const targetId = site.page?.id;
    // A browser leaves with its last window; one that has left already has nothing to tell.
    if (targetId && this.#sites.size === 1)
      await within(
        closingMs,
        this.#rememberCookies().catch(() => {}),
      );
    if (targetId) await this.#browser?.root.send('Target.closeTarget', { targetId }).catch(() => {});
    this.#end(site);
    await this.#stopWhenEmpty();
  }

  async #stopWhenEmpty(): Promise<void> {
    await this.#inTurn(async () => {
      if (this.#sites.size > 0) return;
      const browser = this.#browser;
      this.#browser = undefined;
      await browser?.close(closingMs);
      if (this.#hasCaught) await removeTraces(this.#folder);
      this.#hasCaught = false;
    });
  }

  #end(site: Site): void {
    if (site.closed) return;
    site.closed = true;
    site.page = undefined;
    this.#sites.delete(site);
    site.listeners.tell('closed', undefined);
    this.#stopWhenEmpty().catch(() => {});
  }

  #receive(download: Download): void {
    const [take] = this.#catches;
    if (take) {
      this.#catches.delete(take);
      take(download);
    } else void keepForUser(download, this.#settings);
  }

  async #catchDownload(): Promise<CaughtDownload> {
    await checkRoom(this.#folder);
    this.#hasCaught = true;
    const text = Promise.withResolvers<string>();
    text.promise.catch(() => {});
    let started = false;
    const take = (download: Download) => {
      started = true;
      text.resolve(takeText(download));
    };
    this.#catches.add(take);
    return {
      get started() {
        return started;
      },
      text: text.promise,
      stop: () => {
        if (this.#catches.delete(take)) text.reject(new Error('No download was waited for any more'));
      },
    };
  }

  #windowOf(site: Site): SiteWindow {
    const page = () => {
      if (site.closed) throw new Error('The window has been closed');
      if (!site.page) throw new Error('The page is being loaded anew');
      return site.page;
    };
    return {
      get url() {
        return site.page ? urlOf(site.page) : '';
      },
      get closed() {
        return site.closed;
      },
      get visible() {
        return site.visible && !site.closed;
      },
      get loading() {
        return !site.closed && (site.page?.loading ?? true);
      },
      load: async (url) => page().loads.go(url),
      run: async (script) => runAsPerson(page().session, script),
      show: () => this.#setVisible(site, true),
      hide: () => this.#setVisible(site, false),
      catchDownload: () => this.#catchDownload(),
      on: (event, listener) => site.listeners.on(event, listener),
      close: () => this.#close(site),
    };
  }
}

function urlOf({ frames, id }: Page): string {
  return frames.urlOf(id);
}
