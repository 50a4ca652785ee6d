import { expect, test } from 'vitest';
import type { SendTurnResult } from '../../../shared/bridge/areas/chat.ts';
import { groupProducts, type ProductGroup } from '../../../shared/products/products.ts';
import type { AssistantMessage, ProductScope } from '../../../shared/records/chat-message.ts';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import { appText } from '../../settings/language.ts';
import { newMessage } from '../conversation/new-message.ts';
import { ProductCoordinator } from './coordinator.ts';
import { addressed } from './operations.ts';
import { routeMessage } from './route-message.ts';

const endpoint = (mode: 'web' | 'app'): ProjectRecord => ({
  ...{ id: mode, name: mode, slug: mode, dir: '', createdAt: '', updatedAt: '' },
  ...{ mode, productId: 'web', kind: 'web', template: 'web-next' },
});
const [group] = groupProducts([endpoint('app'), endpoint('web')]) as [ProductGroup];
const answer = (
  reply: Partial<AssistantMessage> = {},
  more: Partial<SendTurnResult> = {},
): SendTurnResult => ({
  reply: { ...newMessage('assistant', ''), ...reply },
  steers: [],
  leftover: [],
  aborted: false,
  ...more,
});

test.each([
  { first: answer(), ran: ['web', 'app'] },
  { first: answer({ ask: { question: 'Which?', options: [] } }), ran: ['web'] },
  { first: answer({}, { leftover: ['and blue'] }), ran: ['web'] },
  { first: answer({ turnOutcome: 'error' }), ran: ['web'], error: appText('err.endpointFailed') },
  { first: new Error('disk full'), ran: [], error: 'disk full' },
])(
  'the website goes first, and the app follows unless that needs the person: $ran $error',
  async ({ first, ran, error }) => {
    const coordinator = new ProductCoordinator();
    const result = await coordinator.run(group, {
      scope: async () => 'both',
      turn: async ({ id }) =>
        first instanceof Error ? Promise.reject(first) : id === 'web' ? first : answer(),
    });
    expect([result.turns.map(({ projectId }) => projectId), result.error]).toEqual([ran, error]);
    expect(coordinator.info(group.id)).toBeUndefined();
  },
);

test('a message reaches one website and one app, those at which it was written', () => {
  const [older, website, app] = [{ ...endpoint('web'), id: 'older' }, endpoint('web'), endpoint('app')];
  const [both] = groupProducts([older, website, app]) as [ProductGroup];
  const reached = (from: string) => addressed(both, from).endpoints.map(({ id }) => id);
  expect([reached('older'), reached('web'), reached('app')]).toEqual([
    ['older', 'app'],
    ['web', 'app'],
    ['older', 'app'],
  ]);
});

test('a product is reserved while its message is routed, and a stop then ends the message', async () => {
  const coordinator = new ProductCoordinator();
  const question = { text: 'Make it blue', webName: 'w', appName: 'a', webContext: '', appContext: '' };
  const message = {
    scope: async (stopped: AbortSignal): Promise<ProductScope> =>
      (await routeMessage(() => new Promise(() => {}), question, stopped, 600_000)) ?? 'web',
    turn: () => Promise.reject(new Error('no turn may start')),
  };
  const first = coordinator.run(group, message);
  await expect(coordinator.run(group, message)).rejects.toThrow(appText('err.productBusyPlain'));
  coordinator.abort(group.id, () => {});
  expect(await first).toMatchObject({ turns: [], error: appText('err.productStopped') });
});
