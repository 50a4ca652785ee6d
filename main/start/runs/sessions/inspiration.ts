import { sleep } from '../../../../common/waiting/sleep.ts';
import { messageOf } from '../../../operations/errors.ts';
import type { Run } from '../run.ts';
import { createWebsiteOrApp, logText, showProject, signIn } from '../steps.ts';

const readCard = `(card) => ({ on: card.classList.contains('on'), name: card.querySelector('b')?.innerText })`;

/** An idea in the composer finds similar products, and goes to the agent with some of them. */
export async function inspiration(run: Run, idea: string): Promise<void> {
  const { page, log } = run;
  await signIn(run);
  const project = await createWebsiteOrApp(run, '找参照冒烟');
  log('project', project.slug);
  await showProject(run, project);

  log('chat', await page.waitFor('emptyChat'));
  log('type idea', await page.type('composer', idea));
  log('click 发送 → 自动找参照', await page.click('send'));
  // A quick answer has replaced the waiting line already.
  log('loading', await page.waitFor('inspirationAtWork'));
  await tryCapture(run, '-loading');
  log('cards', await page.waitFor('card', 90_000));

  const head = await page.textOf('inspirationHead');
  const cards = await page.readAll('card', readCard);
  log('panel', JSON.stringify({ head, cards, error: await page.textOf('inspirationError') }));
  await tryCapture(run, '-cards');

  log('toggle first card off', await page.click('cardBox'));
  const used = await page.click('useCards');
  log('click 带参照开始', ...(used ? [] : ['disabled:', await page.textOf('useCards')]), used);
  log('user msg', await page.waitFor('userMessage'));
  await logText(run, 'prompt sent', 'userMessage');
  log('panel closed', await page.waitUntilGone('inspiration'));
  await tryCapture(run, '-sent');
}

async function tryCapture(run: Run, suffix: string, triesLeft = 3): Promise<void> {
  const path = run.env.VELMORA_SMOKE_OUT;
  if (!path) return;
  try {
    await run.page.capture(path, suffix);
  } catch (error) {
    if (triesLeft === 1) return run.log('shot failed', messageOf(error));
    await sleep(700);
    await tryCapture(run, suffix, triesLeft - 1);
  }
}
