import { join } from 'node:path';
import { expect, test } from 'vitest';
import texts from '../../renderer/messages/workspace/en.json' with { type: 'json' };
import places from '../../shared/messages/places/en.json' with { type: 'json' };
import { bridgeOf, signIn } from '../support/agent.ts';
import { enterWorkspace } from '../support/enter-workspace.ts';
import { makeComputer } from '../support/machine/computer.ts';
import { conversationOf, storeProducts } from '../support/products/stored-products.ts';
import { startTova } from '../support/start-tova.ts';

const action = { kind: 'publish_web', reason: 'Its visitors still see the old page.' } as const;

test('a confirmed step sends a website out once, also after signing in again and after a restart', async () => {
  const computer = await makeComputer();
  const choir = conversationOf(['Is it finished?', 'It is.']).map((message) =>
    message.role === 'assistant' ? { ...message, action } : message,
  );
  await storeProducts(join(computer.home, 'projects'), { choir });
  let tova = await startTova({ computer });
  await enterWorkspace(tova.page, tova.cloud);
  const bridge = bridgeOf(tova.page);
  await bridge.publishStart('choir', 'choir');
  const deployments = async () => (await bridge.cloudAppGet('choir'))?.deployments.length;

  const { page } = tova;
  const dialog = page.getByRole('dialog');
  const isOnline = () => dialog.getByRole('link', { name: 'Open' }).waitFor();
  await page.getByRole('button', { name: places['action.confirm'], exact: true }).click();
  await expect.poll(deployments).toBe(2);
  await isOnline();
  await bridge.authLogout();
  await dialog.getByRole('link', { name: 'Open' }).waitFor({ state: 'detached' });
  await signIn(tova);
  await isOnline();
  expect(await deployments()).toBe(2);

  // A later change of the product is looked up in the cloud, and looks like no publish.
  const link = await dialog.getByRole('link', { name: 'Open' }).elementHandle();
  const appId = (await bridge.cloudAppGet('choir'))?.app.id;
  const lookUps = async () => (await tova.cloud.requests(`/api/apps/${appId}`)).length;
  const before = await lookUps();
  await bridge.chatMemory('choir', 'Rehearsals are on Fridays');
  await expect.poll(lookUps).toBeGreaterThan(before);
  expect(await link?.evaluate((shown) => shown.isConnected)).toBe(true);

  await tova.closeWindow();
  tova = await startTova({ computer });
  await enterWorkspace(tova.page, tova.cloud);
  await tova.page.getByText(texts['action.confirmed'], { exact: true }).waitFor();
  expect(await tova.page.getByRole('button', { name: places['action.confirm'], exact: true }).count()).toBe(
    0,
  );
});
