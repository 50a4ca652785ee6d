import { readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { writeFiles } from '../../main/projects/projects.fixture.ts';
import texts from '../../renderer/messages/workspace/en.json' with { type: 'json' };
import { bridgeOf } from '../support/agent.ts';
import { enterWorkspace } from '../support/enter-workspace.ts';
import { makeComputer } from '../support/machine/computer.ts';
import { storeApp } from '../support/products/stored-app.ts';
import { conversationOf, storeProducts } from '../support/products/stored-products.ts';
import { startTova } from '../support/start-tova.ts';

/** A website, and the app that was made from it. */
async function laySides(root: string): Promise<void> {
  const index = join(root, 'index.json');
  const stored = async () => JSON.parse(await readFile(index, 'utf8'));
  await storeApp(root);
  const [app] = await stored();
  await storeProducts(root, { choir: conversationOf(['A page for the choir', 'Here it is.']) });
  await writeFile(index, JSON.stringify([...(await stored()), { ...app, productId: 'choir' }]));
}

test('a website beside an app says again why it did not go live, and Tova mends only what could not be built', async () => {
  const computer = await makeComputer();
  const root = join(computer.home, 'projects');
  await laySides(root);
  const { page, cloud } = await startTova({ computer });
  await enterWorkspace(page, cloud);
  const dialog = page.getByRole('dialog');
  const mend = dialog.getByRole('button', { name: texts['preview.fixWithTova'], exact: true });

  const openAfter = async (manifest: string) => {
    await writeFile(join(root, 'choir', 'package.json'), manifest);
    await bridgeOf(page).publishStart('choir', 'choir');
    await page.locator('.chat').getByRole('button', { name: 'Go live', exact: true }).click();
  };
  await page.locator('.project').getByText('Website').click();
  await openAfter('{');
  await dialog.getByText("The site couldn't be built").waitFor();
  await mend.waitFor();
  await page.keyboard.press('Escape');
  await openAfter('{"scripts":{"build":"vite build"}}');
  await dialog.getByText('has to be built first (vite build)').waitFor();
  expect(await mend.count()).toBe(0);
});

test('the board of a site that was brought in offers to mend what could not be built', async () => {
  const { page, cloud, computer } = await startTova();
  await enterWorkspace(page, cloud);
  const bridge = bridgeOf(page);
  const path = await writeFiles(join(computer.home, 'tea'), { 'index.html': 'Tea', 'package.json': '{' });
  const { token } = await bridge.publishPrepare({ origin: 'folder', path });
  const { id } = await bridge.publishCreate({ token, name: 'Tea', appRoot: '.', targets: ['web'] });
  await bridge.publishStart(id, 'tea');
  await page.reload();
  await cloud.model({ when: { kind: 'system' }, answers: [{ text: 'I see.' }] });
  await page
    .locator('.pubb')
    .getByRole('button', { name: texts['preview.fixWithTova'], exact: true })
    .click();
  await page.locator('.chat').getByText('I see.').waitFor();
  expect(JSON.stringify(await cloud.requests())).toContain('package.json: SyntaxError');
});
