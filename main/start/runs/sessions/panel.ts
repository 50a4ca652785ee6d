import { sleep } from '../../../../common/waiting/sleep.ts';
import type { Run } from '../run.ts';
import { logText, openProduct, signIn } from '../steps.ts';

/** Where an existing product is published: the board of an app, the panel of a website. */
export async function panel(run: Run, name: string): Promise<void> {
  const { page, log } = run;
  await page.window.show();
  await signIn(run);
  await openProduct(run, name);
  log('chat', await page.waitFor('chatOfProduct'));
  if (await page.has('chatOfApp')) return lookAtBoard(run);
  log('click', await page.click('manage'));
  log('website', await page.waitFor('websiteState'));
  await capture(run, '-build');
  await logText(run, 'build text', 'managePanel', 400);
}

async function lookAtBoard(run: Run): Promise<void> {
  const { page, log } = run;
  await openBoard(run);
  await capture(run, '-build');
  await logText(run, 'build text', 'board', 400);

  // A board for one system shows its accounts without a click.
  if (await page.has('boardAccounts')) await page.click('boardAccounts');
  log('store tab', await page.waitFor('storeAccount'));
  if (await page.has('bindAccount')) log('bind', await page.click('bindAccount'));
  await capture(run, '-store');
  await capture(run, '-store2', 1500);
  await logText(run, 'store text', 'board', 600);
}

/** A product that was brought in has no dialog before it. */
async function openBoard({ page, log }: Run): Promise<void> {
  log('click build', (await page.click('goLive')) && (await page.waitFor('goLiveOrBoard')));
  if (await page.has('goLiveDialog')) log('open board', await page.click('toBoard'));
  log('board', await page.waitFor('boardRead'));
}

async function capture({ page, env }: Run, suffix: string, afterMs = 900): Promise<void> {
  if (!env.VELMORA_SMOKE_OUT) return;
  await sleep(afterMs);
  await page.capture(env.VELMORA_SMOKE_OUT, suffix);
}
