/*
 * Creates one app in the Play console by driving its web form in a fixed order: open a console
 * page, wait for the form, fill it, set the language, submit, then poll for the outcome. The page
 * scripts come from the store pack and answer in short strings, where `wait` means not yet and
 * `ERR` opens a refusal. The class of the error thrown matters to the caller, which treats only
 * `PlayCreateError` as final.
 */
import { sleep as realSleep, type Sleep } from '../../../common/waiting/sleep.ts';
import type { PlayCreationTask } from '../../../shared/records/publishing/release-workflow.ts';
import { AppError, UserError } from '../../operations/errors.ts';
import { appText } from '../../settings/language.ts';
import type { StoreScripts } from '../pack/store-pack.ts';
import { type ConsoleBrowser, type OnStatus, openDeveloperConsole } from './open-console.ts';

/** The console itself has refused the app, for the reason in the message. */
export class PlayCreateError extends UserError {}

/** Fills the console's form for a new app, and answers the app's id there. */
export async function createPlayApp(
  chrome: ConsoleBrowser,
  scripts: StoreScripts,
  app: Pick<PlayCreationTask, 'appName' | 'package' | 'defaultLocale'>,
  onStatus: OnStatus,
  sleep: Sleep = realSleep,
): Promise<string> {
  const suffix = appText('play.notCreated');
  const { page, base } = await openDeveloperConsole(chrome, onStatus, suffix);

  async function run(script: string): Promise<string> {
    if (page.closed()) throw new AppError('play.windowClosed', { suffix });
    return page.js(script);
  }
  // Pauses before each try, so `seconds` counts tries, and the page's own time comes on top. The
  // last `wait` is returned too: with 12, the twelfth answer goes back whatever it is.
  async function runUntilAnswered(script: string, seconds: number): Promise<string> {
    for (let tries = 1; ; tries += 1) {
      await sleep(1000);
      const answer = await run(script);
      if (answer !== 'wait' || tries === seconds) return answer;
    }
  }

  try {
    onStatus('creating');
    await page.goto(`${base}/create-new-app`);
    const ready = await runUntilAnswered(scripts.JS_READY, 30);
    if (ready !== 'ok') throw new AppError(ready === 'wait' ? 'play.formSlow' : 'play.signInLapsed');
    const filled = await run(scripts.jsFill(app.appName, app.package));
    if (filled.startsWith('ERR')) throw new PlayCreateError(reasonOf(filled));
    if ((await runUntilAnswered(scripts.jsLanguage(app.defaultLocale), 12)) !== 'OK')
      throw new AppError('play.languageNotSet');
    await sleep(2000);
    const sent = await run(scripts.JS_CREATE);
    if (sent.startsWith('ERR')) throw new UserError(reasonOf(sent));
    const result = await runUntilAnswered(scripts.JS_RESULT, 40);
    if (result.startsWith('OK ')) return result.slice(3).trim();
    // Forty times `wait` leaves open whether the app exists, so it must not become a
    // `PlayCreateError`.
    throw result === 'wait' ? new AppError('play.resultSlow') : new PlayCreateError(reasonOf(result));
  } finally {
    await page.close();
  }
}

/**
 * `ERR: name taken` gives `name taken`; a bare `ERR` leaves nothing and falls back to the general
 * text.
 */
const reasonOf = (answer: string) => answer.replace(/^ERR:?\s*/, '') || appText('play.createFailed');
