import type { AscAppProposal } from '../../../../shared/records/publishing/submission.ts';
import { AppError, UserError } from '../../../operations/errors.ts';
import type { StoreScripts } from '../../pack/store-pack.ts';
import type { SiteDriver } from '../site-driver.ts';
import type { Sites } from '../sites.ts';
import { connectWindow, reachPage, reasonIn } from './connect-window.ts';

/** Registers an app under the first of the names that is free, and answers its id at Apple. */
export function createAscApp(
  sites: Sites,
  scripts: StoreScripts,
  { names, bundleId, locale, sku }: AscAppProposal & { bundleId: string },
): Promise<string> {
  const whenClosed = () => new AppError('asc.createClosed');
  return sites.inWindow({ ...connectWindow, whenClosed }, async (page) => {
    await openForm(page, scripts);
    let result = '';
    for (const name of names) {
      await step(page, scripts.jsAscFill(name, bundleId, locale, sku));
      await step(page, scripts.JS_ASC_CREATE);
      await page.pause(1000);
      result = await page.until(scripts.JS_ASC_RESULT, (answer) => answer !== 'wait', 39_000, 1000);
      if (result.startsWith('OK ')) return result.slice(3).trim();
      if (result === 'wait') throw new AppError('asc.createSlow');
      if (result.search(scripts.NAME_TAKEN_RE) < 0) break;
    }
    throw refusal(result);
  });
}

async function openForm(page: SiteDriver, { ASC_APPS_URL, JS_ASC_OPEN }: StoreScripts): Promise<void> {
  // After the sign-in Apple goes on to a page of its own choice.
  const hasStrayed = ({ url, loading } = page.window) =>
    !loading && !url.startsWith(ASC_APPS_URL) && !page.onSignInHost && !/login|auth/i.test(url);
  const look = async () => {
    const answer = await page.js(JS_ASC_OPEN);
    if (answer === 'ok') return 'ready';
    if (answer.startsWith('ERR')) return 'login';
    return hasStrayed() ? 'elsewhere' : 'wait';
  };
  if (!(await reachPage(page, ASC_APPS_URL, look))) throw new AppError('asc.createSignInSlow');
}

async function step(page: SiteDriver, script: string): Promise<void> {
  await page.pause(800);
  const answer = await page.js(script);
  if (answer.startsWith('ERR')) throw refusal(answer);
}

const refusal = (answer: string) =>
  reasonIn(answer) ? new UserError(reasonIn(answer)) : new AppError('asc.createFailed');
