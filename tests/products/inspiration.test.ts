import { join } from 'node:path';
import { beforeAll, expect, test } from 'vitest';
import { replaceFile } from '../../common/files/writing/replace-file.ts';
import { bridgeOf } from '../support/agent.ts';
import { enterWorkspace } from '../support/enter-workspace.ts';
import { makeComputer } from '../support/machine/computer.ts';
import { storeProducts } from '../support/products/stored-products.ts';
import { type RunningTova, startTova } from '../support/start-tova.ts';

let tova: RunningTova;
beforeAll(async () => {
  const computer = await makeComputer();
  await storeProducts(join(computer.home, 'projects'), { Bakery: [], Choir: [] });
  tova = await startTova({ computer });
  await expect(bridgeOf(tova.page).inspire('Bread', 'web')).rejects.toThrow('Sign in to search');
  await enterWorkspace(tova.page, tova.cloud);
});

const button = (name: string) => tova.page.getByRole('button', { name, exact: true });
const input = () => tova.page.locator('.composer textarea');
const ticked = () => tova.page.locator('.inspire-card.on b').allInnerTexts();

async function open(name: string) {
  await tova.page.locator('.project', { hasText: name }).click();
  await button(`See products like “${name}”`).waitFor();
}

test('a short first message looks for references, and the ticked ones go with it', async () => {
  const { page, cloud, computer } = tova;
  await cloud.model({ when: { kind: 'system' }, answers: [{ text: 'Noted.' }] });
  await open('Bakery');
  await input().fill('A page for my shop');
  await input().press('Enter');
  await page.locator('.inspire-card', { hasText: 'sample, not a real product' }).first().waitFor();

  await page.getByLabel('Keyword').fill('coffee');
  await page.keyboard.press('Enter');
  const first = page.locator('.inspire-card', { hasText: 'Menu first' });
  await first.getByRole('link').click();
  await expect.poll(() => computer.openedAddresses()).toHaveLength(1);
  await page.getByText('Choose a time').click();
  expect(await ticked()).toEqual(['Menu first', 'One tap to the door']);

  await page.locator('.inspire-foot .primary').click();
  await page.locator('.msg.assistant[data-mid]', { hasText: 'Noted.' }).waitFor();
  const { messages } = await bridgeOf(page).chatPage('Bakery');
  expect(messages[0]?.text).toMatch(/^A page for my shop\n\nUse these .*\n- Menu first \(.*\n- One tap .*$/);
  expect([await input().inputValue(), await page.locator('.inspire').count()]).toEqual(['', 0]);
});

test('a failure that speaks of signing in still lets a signed-in person go on', async () => {
  const body = { error: { message: 'The store asks its robots to sign in' } };
  await tova.cloud.answer({ path: '/api/inspire', status: 429, body });
  await open('Choir');
  await button('See products like “Choir”').click();
  await tova.page.locator('.inspire .error', { hasText: 'robots' }).waitFor();
  expect(await tova.page.locator('.inspire-failure .btn').innerText()).toBe('Start without references');
});

test('a dropped folder of texts is offered as material', async () => {
  const { page, computer } = tova;
  const folder = join(computer.home, 'leaflets');
  await replaceFile(join(folder, 'menu.txt'), 'Bread');
  await page.locator('.sidebar').getByRole('button', { name: /^New/ }).click();
  await page.locator('.chooser').getByRole('button', { name: 'Website', exact: true }).click();
  const { x = 0, y = 0 } = (await page.locator('.idea header').boundingBox()) ?? {};
  const browser = await page.context().newCDPSession(page);
  const data = { items: [], files: [folder], dragOperationsMask: 1 };
  for (const type of ['dragEnter', 'dragOver', 'drop'] as const)
    await browser.send('Input.dispatchDragEvent', { type, x: x + 5, y: y + 5, data });
  await button('Make a website from these').click();
  await button('Undo').click();
  await page.getByText('These look like texts and pictures · Tova AI’s guess').waitFor();
});
