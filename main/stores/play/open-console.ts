/*
 * Opens the Play console on the person's developer account and hands over a page ready for work.
 * Each opening polls the page's address until it shows an account's home; a page stuck at the
 * sign-in is closed, the person signs in through `manualLogin`, and the next opening starts. The
 * account found is kept in the browser's memo, so that later openings go straight to it. On
 * success the caller owns the page and has to close it.
 */
import { type PollOptions, pollUntil } from '../../../common/waiting/poll-until.ts';
import type { PlayConsoleStatus } from '../../../shared/bridge/areas/release/play-store.ts';
import { AppError } from '../../operations/errors.ts';
import { appText } from '../../settings/language.ts';
import type { ChromeController } from './chrome/chrome-controller.ts';
import type { ConsolePage } from './chrome/console-page.ts';
import {
  classifyConsoleUrl,
  consolePath,
  developerConsoleUrl,
  playConsoleHome,
  playSignInUrl,
} from './console-addresses.ts';

const playLoginTimeoutMs = 900_000;
/**
 * The third opening that ends at the sign-in throws, so the person is asked to sign in at most
 * twice per call.
 */
const mostOpenings = 3;
/** A signed-in browser passes the sign-in's host too, on its way to the console. */
const pollsUntilSignIn = 4;

/**
 * Keeps answering `wait` until the page has loaded and shows the chooser's heading in Chinese,
 * English or Indonesian.
 */
const chooseAccountProbe = `document.readyState === 'complete' &&
  /选择开发者账号|Choose a developer account|Pilih akun developer/i.test(document.body.innerText) ? 'ok' : 'wait'`;

export type OnStatus = (status: PlayConsoleStatus['status']) => void;
export type ConsoleBrowser = Pick<ChromeController, 'open' | 'manualLogin' | 'memo'>;
type Clock = Pick<PollOptions, 'now' | 'sleep'>;

export interface OpenConsole {
  page: ConsolePage;
  /** The home of the developer account. */
  base: string;
  developerId: string;
}

/** Has the person sign in and choose where that is needed. `suffix` says what a failure leaves undone. */
export async function openDeveloperConsole(
  chrome: ConsoleBrowser,
  onStatus: OnStatus,
  suffix = appText('play.notDone'),
  clock: Clock = {},
): Promise<OpenConsole> {
  for (let opening = 1; ; opening += 1) {
    const known = await chrome.memo.get();
    const page = await chrome.open(known ? `${playConsoleHome()}/${known}/app-list` : playConsoleHome());
    // The page isn't handed out when this fails, so it has to be closed here.
    const base = await waitForDeveloperAccount(page, onStatus, suffix, clock).catch(
      async (error: unknown) => {
        await page.close();
        throw error;
      },
    );
    if (base !== 'login') {
      // The id is the last part of the address: `…/u/0/developers/1234567` gives `1234567`.
      const developerId = base.slice(base.lastIndexOf('/') + 1);
      await chrome.memo.set(developerId);
      return { page, base, developerId };
    }
    await page.close();
    if (opening === mostOpenings) throw new AppError('play.signInFailed', { suffix });
    onStatus('login');
    await chrome.manualLogin(playSignInUrl(), playLoginTimeoutMs);
  }
}

/** The account's home, or `login`. */
async function waitForDeveloperAccount(
  page: ConsolePage,
  onStatus: OnStatus,
  suffix: string,
  clock: Clock,
): Promise<string> {
  let outside = 0;
  let chooserShown = false;

  async function look(): Promise<string | undefined> {
    if (page.closed()) throw new AppError('play.windowClosed', { suffix });
    const address = page.url();
    const home = developerConsoleUrl(address);
    // Chrome reports an address that is only being asked for, too.
    if (home && home === developerConsoleUrl(await page.js('location.href'))) return home;
    const kind = classifyConsoleUrl(address);
    if (kind === 'signup') throw new AppError('play.noDeveloperAccount');
    // Counts looks in a row: any other kind of address sets it back to 0. At 1.5 seconds apart,
    // four looks mean about five seconds without getting through.
    outside = kind === 'login' || kind === 'marketing' ? outside + 1 : 0;
    // Without `chooserShown`, the window would come forward at each look while the person is
    // choosing.
    if (kind === 'choose' && !chooserShown && (await page.js(chooseAccountProbe)) === 'ok') {
      chooserShown = true;
      onStatus('choose');
      await page.show();
    }
    return outside === pollsUntilSignIn ? 'login' : undefined;
  }

  const found = await pollUntil(look, { ...clock, everyMs: 1500, timeoutMs: playLoginTimeoutMs });
  if (!found) throw new AppError('play.noAccountChosen', { suffix });
  return found;
}

export async function awaitPlayConsoleLogin(chrome: ConsoleBrowser, onStatus: OnStatus): Promise<string> {
  const { page, developerId } = await openDeveloperConsole(chrome, onStatus, appText('play.notSignedIn'));
  // Only the sign-in and the id were wanted, so the page isn't kept.
  await page.close();
  return developerId;
}

/** The page stays open for the person. The browser with their sign-in is led nowhere else. */
export async function showPlayConsole(chrome: ConsoleBrowser, address: string): Promise<void> {
  const page = await chrome.open(consolePath(address) === undefined ? playSignInUrl() : address);
  await page.show();
}
