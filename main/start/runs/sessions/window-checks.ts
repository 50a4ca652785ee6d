import { readFile } from 'node:fs/promises';
import { sleep } from '../../../../common/waiting/sleep.ts';
import { cutText } from '../../../../shared/text/cut-text.ts';
import type { Run } from '../run.ts';
import type { Spot } from '../selectors.ts';
import { logText, skipWelcome } from '../steps.ts';

interface Step {
  js?: string;
  wait?: number;
  shot?: string;
}

export async function capturePage(run: Run, path: string): Promise<void> {
  await sleep(2500);
  await run.page.capture(path);
  await logText(run, 'body:', 'body');
}

export async function runSteps({ page, log }: Run, path: string): Promise<void> {
  await sleep(3000);
  const steps = JSON.parse(await readFile(path, 'utf8')) as Step[];
  for (const { js, wait, shot } of steps) {
    if (js !== undefined) log('js →', cutText(JSON.stringify(await page.window.run(js)) ?? 'undefined', 200));
    if (wait !== undefined) await sleep(wait);
    if (shot !== undefined) {
      await page.capture(shot);
      log('shot', shot);
    }
  }
}

/** Takes a picture of each dialog that can be reached without changing anything. */
export async function clickThroughDialogs(run: Run, path: string): Promise<void> {
  const { page, log } = run;
  const show = async (spot: Spot, suffix: string) => {
    log(suffix.slice(1), await page.click(spot));
    await sleep(500);
    await page.capture(path, suffix);
  };
  const close = async () =>
    log('close', (await page.click('modalClose')) && (await page.waitUntilGone('modal')));

  await sleep(1200);
  await skipWelcome(run);
  const hasProduct = await page.has('product');
  if (hasProduct) {
    await page.click('product');
    await show('aiTools', '-model');
    await page.press('Escape');
    await show('manage', '-manage');
    await close();
  }
  if (await page.has('signedOut')) {
    await page.click('signedOut');
    await show('accountLogin', '-login');
    await show('registerTab', '-register');
    await close();
  }

  // Without a product the start page holds the same fields.
  if (hasProduct) log('open', await page.click('newProduct'));
  await show(hasProduct ? 'chooseWebsite' : 'modeWeb', '-web');
  await show('modeApp', '-app');
  await show('moreWays', '-app-advanced');
  await show('modeWeb', '-web-advanced');
  await logText(run, 'text', hasProduct ? 'modal' : 'newProject', 400);
}
