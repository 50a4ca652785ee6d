import { afterEach, expect, test, vi } from 'vitest';
import type { AppleBindState } from '../../../../shared/bridge/areas/release/app-store.ts';
import { CloudError } from '../../../operations/errors.ts';
import { appText } from '../../../settings/language.ts';
import { AppleBindFlow, type BindNeeds } from './bind-flow.ts';
import { appleBindTools } from './bind-tools.ts';

const session = {
  roles: ['ADMIN'],
  firstName: '',
  lastName: 'Sari',
  email: 's@example.com',
  team: 'Tide Ltd',
};
const keys = { keyId: 'KEY0000001', issuerId: 'issuer', p8: 'secret-key', teamId: 'TEAM000001', session };
const phone = '+62 812 3456 7890';

afterEach(() => void vi.useRealTimers());

function flowWith(needs: Partial<BindNeeds> = {}) {
  const states: AppleBindState[] = [];
  const asked = Promise.withResolvers<void>();
  const saveApple = vi.fn(async () => {});
  const flow = new AppleBindFlow({
    send(state) {
      states.push(state);
      if (state.step === 'ask') asked.resolve();
    },
    listCreds: async () => [{ platform: 'apple', mine: false }],
    generate: async () => keys,
    saveApple,
    ...needs,
  });
  return { flow, states, saveApple, asked: asked.promise };
}

test('what is missing is asked for and saved with the key, which no state shows', async () => {
  const { flow, states, saveApple, asked } = flowWith({ generate: async () => ({ ...keys, teamId: null }) });
  const result = flow.start();
  expect([flow.state, flow.start() === result]).toEqual([{ step: 'login' }, true]);
  await asked;
  flow.respond({ phone: ` ${phone} `, teamId: ' team000002' });
  expect(await result).toEqual({ ok: true, team: 'Tide Ltd' });
  expect(states.slice(1)).toEqual([
    {
      step: 'ask',
      team: 'Tide Ltd',
      ask: { phone: true, teamId: true, name: 'Sari', email: 's@example.com' },
    },
    { step: 'binding', team: 'Tide Ltd' },
    { step: 'done', team: 'Tide Ltd' },
  ]);
  expect(saveApple).toHaveBeenCalledExactlyOnceWith({
    ...{ key_id: 'KEY0000001', issuer_id: 'issuer', team_id: 'TEAM000002', p8: 'secret-key' },
    ...{
      contact_first_name: 'Sari',
      contact_last_name: 'Sari',
      contact_phone: phone,
      contact_email: 's@example.com',
    },
  });
});

test('a second binding asks nothing, and its key waits for another try until the cloud has taken it', async () => {
  let made = 0;
  const { flow, saveApple } = flowWith({
    listCreds: async () => [{ platform: 'apple', mine: true }],
    async generate(_onStep, _signal, unsaved) {
      unsaved.key ??= { ...keys, p8: `key ${++made}` };
      return { ...keys, ...unsaved.key };
    },
  });
  saveApple.mockRejectedValueOnce(new CloudError({ status: 409, message: 'Full', code: 'asc_cert_limit' }));
  await flow.start();
  expect(flow.state).toEqual({ step: 'failed', code: 'cert_limit', error: 'Full' });
  expect([await flow.start(), made]).toMatchObject([{ ok: true }, 1]);
  expect(saveApple).toHaveBeenLastCalledWith(expect.not.objectContaining({ contact_email: session.email }));
  await flow.start();
  expect(made).toBe(2);
});

const refused = (key: 'asc.badPhone' | 'asc.badTeamId') => ({
  step: 'failed',
  code: 'bind_failed',
  error: appText(key),
});

test.each<[string, (flow: AppleBindFlow) => unknown, object]>([
  [
    'a short phone number',
    (flow) => flow.respond({ phone: '12345', teamId: 'TEAM000002' }),
    refused('asc.badPhone'),
  ],
  ['a short team id', (flow) => flow.respond({ phone, teamId: 'TEAM00002' }), refused('asc.badTeamId')],
  ['cancelling', (flow) => flow.cancel(), { step: 'canceled' }],
  ['half an hour of silence', () => vi.advanceTimersByTime(30 * 60_000), { step: 'canceled' }],
])('%s saves nothing', async (_case, act, state) => {
  vi.useFakeTimers();
  const { flow, saveApple, asked } = flowWith({ generate: async () => ({ ...keys, teamId: null }) });
  const result = flow.start();
  await asked;
  act(flow);
  await result;
  expect([flow.state, saveApple.mock.calls]).toEqual([state, []]);
});

test("the end of the agent's turn cancels, also between the window and the question", async () => {
  const turn = new AbortController();
  const notify = vi.fn();
  const { flow, saveApple } = flowWith({
    async listCreds() {
      turn.abort();
      return [{ platform: 'apple', mine: true }];
    },
  });
  const call = { toolCallId: '1', messages: [], context: undefined, abortSignal: turn.signal };
  await expect(appleBindTools(flow, notify).bind_apple_account?.execute?.({}, call)).rejects.toThrow(
    '用户取消了绑定',
  );
  expect([notify.mock.calls.length, saveApple.mock.calls]).toEqual([1, []]);
});
