import { readFile, writeFile } from 'node:fs/promises';
import { makeQueue } from '../../../../common/waiting/queue.ts';
import { sleep } from '../../../../common/waiting/sleep.ts';
import { within } from '../../../../common/waiting/within.ts';
import type { BrowserLink } from '../../../../desktop/browser-link.ts';
import { AppError } from '../../../operations/errors.ts';
import { type ConsolePage, openConsolePage } from './console-page.ts';
import { type Chrome, remoteDebuggingPipeFlag, spawnChrome } from './spawn-chrome.ts';

const startingMs = 60_000;
/** Its helper processes let go of the profile a moment after it. */
const settlingMs = 600;

export interface ChromeSettings {
  profileFolder: string;
  flags?(): Promise<string[]>;
}

/** The Chrome that holds the person's Google sign-in. It runs while it has a page of ours. */
export class ChromeController {
  readonly memo: ReturnType<typeof developerIdMemo>;
  readonly #settings: ChromeSettings;
  /** One process at a time can hold the profile, so starts and ends take turns. */
  readonly #inTurn = makeQueue();
  #driven: Chrome | undefined;
  #link: BrowserLink | undefined;
  /** Also those that are still opening. */
  #pages = 0;
  #signIn: { finish(): void; chrome?: Chrome } | undefined;

  constructor(settings: ChromeSettings) {
    this.#settings = settings;
    this.memo = developerIdMemo(`${settings.profileFolder}.developer`);
  }

  get inUse(): boolean {
    return this.#pages > 0 || this.#signIn !== undefined;
  }

  async open(address: string): Promise<ConsolePage> {
    this.#pages += 1;
    const release = () => {
      this.#pages -= 1;
      void this.#inTurn(() => this.#quitIfIdle());
    };
    try {
      const link = await this.#inTurn(() => this.#connect());
      const page = await openConsolePage(link, address).catch(() => {
        throw new AppError(this.#link === link ? 'play.chromeRefused' : 'play.chromeClosed');
      });
      page.onClosed(release);
      return page;
    } catch (error) {
      release();
      throw error;
    }
  }

  /** Google lets nobody sign in to a browser that is remote-controlled, so this one is plain. */
  async manualLogin(address: string, longestMs: number): Promise<void> {
    if (this.#signIn) return;
    const finished = Promise.withResolvers<void>();
    this.#signIn = { finish: finished.resolve };
    try {
      await this.#inTurn(() => this.#quit());
      const chrome = await this.#launch([], address);
      this.#signIn.chrome = chrome;
      await within(longestMs, Promise.race([finished.promise, chrome.exited]));
      await chrome.quit();
      await sleep(settlingMs);
    } finally {
      this.#signIn = undefined;
    }
  }

  finishLogin(): void {
    this.#signIn?.finish();
  }

  dispose(): void {
    this.#driven?.kill();
    this.#signIn?.chrome?.kill();
  }

  async #connect(): Promise<BrowserLink> {
    if (this.#signIn) throw new AppError('play.signInFirst');
    if (this.#link) return this.#link;
    await this.#quit();
    this.#driven = await this.#launch([remoteDebuggingPipeFlag], 'about:blank');
    const { link } = this.#driven;
    const greeted = link?.root.send('Target.setDiscoverTargets', { discover: true });
    if (!link || !greeted || !(await within(startingMs, greeted).catch(() => undefined)))
      throw new AppError('play.chromeFailed');
    this.#link = link;
    void link.root.gone.then(() => {
      if (this.#link === link) this.#link = undefined;
    });
    return link;
  }

  async #launch(flags: string[], address: string): Promise<Chrome> {
    const more = (await this.#settings.flags?.()) ?? [];
    return spawnChrome(this.#settings.profileFolder, [...flags, ...more], address);
  }

  async #quitIfIdle(): Promise<void> {
    if (this.#pages === 0) await this.#quit();
  }

  async #quit(): Promise<void> {
    this.#link = undefined;
    await this.#driven?.quit();
    this.#driven = undefined;
  }
}

const isDeveloperId = (text: string) => /^\d{6,25}$/.test(text);

/** The developer account of last time. It only saves a choice, so a file that fails is no error. */
const developerIdMemo = (file: string) => ({
  async get(): Promise<string | undefined> {
    const id = (await readFile(file, 'utf8').catch(() => '')).trim();
    return isDeveloperId(id) ? id : undefined;
  },
  async set(id: string): Promise<void> {
    if (isDeveloperId(id)) await writeFile(file, id).catch(() => {});
  },
});
