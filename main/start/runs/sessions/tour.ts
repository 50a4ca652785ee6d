import { mkdir } from 'node:fs/promises';
import { join } from 'node:path';
import { sleep } from '../../../../common/waiting/sleep.ts';
import type { Run } from '../run.ts';
import type { Spot } from '../selectors.ts';
import { logText } from '../steps.ts';

/** What a newcomer sees, from the greeting to the second reply. */
export async function tour(run: Run, folder: string): Promise<void> {
  const { page, log } = run;
  const shot = (name: string) => page.capture(join(folder, `${name}.png`));
  const readHint = async (label: string, hint: Spot, picture: string, timeoutMs?: number) => {
    const shown = await page.waitFor(hint, timeoutMs);
    await shot(picture);
    if (await page.has(hint)) await page.click(hint);
    log(label, shown);
  };
  await mkdir(folder, { recursive: true });

  await sleep(800);
  log('welcome visible', await page.waitFor('greeting'));
  await shot('01-welcome');
  // Without a product the start page greets, and holds the examples itself.
  if (await page.has('welcome')) {
    log('click start', await page.click('welcomeStart'));
    log('choose website', await page.click('chooseWebsite'));
  }
  log('modal', await page.waitFor('example'));
  await shot('02-new-project');
  log('click example', await page.click('example'));
  log('project made', await page.waitUntilGone('newProject', 180_000));

  // The preview starts beside the turn, so either hint may come first.
  await Promise.all([
    readHint('hint tools', 'hintTools', '03-hint-tools', 180_000),
    page.waitFor('previewReady', 180_000).then((ready) => {
      log('preview ready', ready);
      return readHint('hint preview', 'hintPreview', '04-hint-preview');
    }),
  ]);

  log('turn done (suggestions)', await page.waitFor('suggestions', 120_000));
  await sleep(1500);
  await shot('05-done');
  log('click suggestion', await page.click('suggestion'));

  log('second turn done', (await page.waitFor('reply', 180_000, 2)) && (await page.waitFor('suggestions')));
  await readHint('hint rollback', 'hintRollback', '06-hint-rollback');
  await logText(run, 'body', 'body', 500);
}
