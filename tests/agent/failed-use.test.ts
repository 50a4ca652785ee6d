import { join } from 'node:path';
import { expect, test } from 'vitest';
import { startTestCloud } from '../../dev/cloud/control/test-cloud.fixture.ts';
import { writeFiles } from '../../main/projects/projects.fixture.ts';
import type { TurnCheck } from '../../shared/records/chat-message.ts';
import { calling } from '../support/agent.ts';
import { conversationOf, storeProducts } from '../support/products/stored-products.ts';
import { startMainProcess } from '../support/start-main-process.ts';

const { cloud, control } = await startTestCloud();

test('a use of the product that failed before a restart is tried again when a fix is asked for', async () => {
  const { bridge, signIn } = await startMainProcess(cloud.url, control, async (root) => {
    const checks: TurnCheck[] = [{ kind: 'acceptance', ok: false, repaired: false }];
    const told = conversationOf(['Greet with fresh bread', 'The page greets.']);
    await storeProducts(root, {
      bakery: told.map((message) => (message.role === 'assistant' ? { ...message, checks } : message)),
    });
    const steps = [{ type: 'expectText', selector: 'h1', value: 'Fresh bread' }];
    await writeFiles(join(root, 'bakery'), {
      '.velmora/brief.json': JSON.stringify({ status: 'skipped', updatedAt: '' }),
      'tests/tova-flows.json': JSON.stringify({ flows: [{ name: 'Greeting', steps }] }),
    });
  });
  await signIn('nina@example.com');
  const path = 'index.html';
  const unrelated = calling('write_file', { path, content: '<h1>Our bakery</h1>' });
  await control.model({ when: { kind: 'system' }, answers: [unrelated, { text: 'It is mended.' }] });
  const { reply } = await bridge.chatSend('bakery', 'fix it');
  expect(reply).toMatchObject({ turnOutcome: 'error', acceptance: { status: 'failed' } });
});
