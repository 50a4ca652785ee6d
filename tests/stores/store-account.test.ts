import { join } from 'node:path';
import { expect, test } from 'vitest';
import { googleKeyFile } from '../../dev/cloud/stores/google-key.fixture.ts';
import { releaseMessages } from '../../renderer/messages/release/release-messages.ts';
import { bridgeOf } from '../support/agent.ts';
import { enterWorkspace } from '../support/enter-workspace.ts';
import { makeComputer } from '../support/machine/computer.ts';
import { filesHolding } from '../support/machine/files-holding.ts';
import { openPublishBoard } from '../support/open-publish-board.ts';
import { storeApp } from '../support/products/stored-app.ts';
import { startTova } from '../support/start-tova.ts';

const texts = releaseMessages.en;

test('a Google key is connected on the board, sent once, and left in no file, log or event', async () => {
  const computer = await makeComputer();
  await storeApp(join(computer.home, 'projects'));
  const tova = await startTova({ computer });
  const { page, cloud } = tova;
  const bridge = bridgeOf(page);
  const press = (key: keyof typeof texts) =>
    page.getByRole('button', { name: texts[key], exact: true }).click();
  const choose = (text: string) =>
    page
      .locator('.cred-form input')
      .setInputFiles({ name: 'key.json', mimeType: 'application/json', buffer: Buffer.from(text) });
  await cloud.settings({ hostedAccess: 'asked' });
  await enterWorkspace(page, cloud);
  await bridge.cloudAppBind('tide', 'tide');
  await openPublishBoard(page);
  await page
    .locator('.pubb')
    .getByRole('tab', { name: /Android/ })
    .click();
  await page.locator('[data-row=settings] > button[aria-expanded]').click();
  await page.locator('.pubb-acc .link').first().click();
  await press('store.bind');

  const key = googleKeyFile();
  const secret = /KEY-----\\n([^\\]+)/.exec(key)?.[1] ?? '';
  await choose(key.slice(1));
  await press('common.save');
  await page.getByText(String(texts['perr.googleKey'])).waitFor();
  await choose(key);
  await page.locator('.cred-form .btn.primary').click();
  await press('store.backToRelease');
  await page
    .locator('.pubb-acc')
    .getByText(/no real store.*release@tide/)
    .waitFor();

  const sent = (await cloud.requests('/api/store/credentials')).filter(({ method }) => method === 'PUT');
  expect(sent).toHaveLength(2); // the damaged file, then the whole one
  expect(JSON.stringify([await cloud.requests(), await cloud.telemetry()])).not.toContain(secret);
  expect(await page.evaluate(() => JSON.stringify([localStorage, sessionStorage]))).not.toContain(secret);
  await tova.closeWindow();
  expect(tova.log()).not.toContain(secret);
  expect(filesHolding(secret, computer.home)).toEqual([]);
});
