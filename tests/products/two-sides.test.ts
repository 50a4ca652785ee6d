import { readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { startTestCloud } from '../../dev/cloud/control/test-cloud.fixture.ts';
import type { ProjectRecord } from '../../shared/records/project.ts';
import { calling } from '../support/agent.ts';
import { storeApp } from '../support/products/stored-app.ts';
import { conversationOf, storeProducts } from '../support/products/stored-products.ts';
import { startMainProcess } from '../support/start-main-process.ts';

const { cloud, control } = await startTestCloud();

/** A game, and the app that was made from it. */
async function layGame(root: string): Promise<void> {
  const index = join(root, 'index.json');
  const stored = async (): Promise<ProjectRecord[]> => JSON.parse(await readFile(index, 'utf8'));
  await storeApp(root);
  const [app] = await stored();
  await storeProducts(root, { waves: conversationOf(['A game of waves', 'Here it is.']) });
  const [game] = await stored();
  await writeFile(
    index,
    JSON.stringify([
      { ...game, mode: 'game' },
      { ...app, productId: 'waves' },
    ]),
  );
}

test('a message reaches the game of a product that also has an app', async () => {
  const { bridge, signIn } = await startMainProcess(cloud.url, control, layGame);
  await signIn('nina@example.com');
  await control.model({ when: { kind: 'system' }, answers: [{ text: 'Higher it is.' }] });
  const { turns } = await bridge.productChatSend('waves', 'web', 'Make the waves higher');
  expect(turns).toMatchObject([{ projectId: 'waves', result: { reply: { text: 'Higher it is.' } } }]);
});

test('both sides of a product get the name that the agent gives it at one of them, and the cloud hears of it later', async () => {
  const { bridge, signIn } = await startMainProcess(cloud.url, control, layGame);
  await signIn('nina@example.com');
  await bridge.cloudAppBind('tide');
  await control.answer({ method: 'PATCH', path: '/api/apps/*', status: 503 });
  await control.model({
    when: { kind: 'system' },
    answers: [calling('set_product_name', { name: 'Surf' }), { text: 'It is called Surf now.' }],
  });
  await bridge.chatSend('tide', 'Call it Surf');
  expect((await bridge.listProjects()).map(({ name }) => name)).toEqual(['Surf', 'Surf']);
  expect((await bridge.cloudAppGet('tide'))?.app.name).toBe('Surf');
});
