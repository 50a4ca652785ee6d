import { describe, expect, test } from 'vitest';
import type { ChatMessage } from '../../../shared/records/chat-message.ts';
import { testFolder, testKeyring } from '../../account/session.fixture.ts';
import { appText } from '../../settings/language.ts';
import { RunningTurns } from '../chat/running-turns.ts';
import { newMessage } from '../conversation/new-message.ts';
import { humanizeModelError, modelErrorTexts } from '../models/model-errors.ts';
import type { TurnResult } from '../turn/turn-result.ts';
import { captureSecrets } from './capture-secrets.ts';
import { findSecrets } from './keep-secrets.ts';
import { replyOf } from './reply.ts';
import { UnsentFile } from './unsent-file.ts';

const deepseek = `sk-${'0a'.repeat(16)}`;
const anthropic = `sk-ant-${'x'.repeat(24)}`;
const github = (letter: string) => `ghp_${letter.repeat(24)}`;

test.each([
  [`OPENAI_API_KEY="${deepseek}"`, '<AI_API_KEY>', { AI_API_KEY: deepseek, AI_PROVIDER: 'openai' }],
  [`MY_KEY: ${deepseek}`, '<AI_API_KEY>', { AI_API_KEY: deepseek, AI_PROVIDER: 'deepseek' }],
  [
    `用${anthropic}。再说一遍 ${anthropic}`,
    '用<ANTHROPIC_API_KEY>。再说一遍 <ANTHROPIC_API_KEY>',
    { ANTHROPIC_API_KEY: anthropic },
  ],
  [
    `${github('a')} ${github('b')}`,
    '<GITHUB_TOKEN> <GITHUB_TOKEN_2>',
    { GITHUB_TOKEN: github('a'), GITHUB_TOKEN_2: github('b') },
  ],
  ['DB_PASSWORD=$&hunter22, thanks', '<DB_PASSWORD>, thanks', { DB_PASSWORD: '$&hunter22' }],
  [
    'API_KEY=short and a task-list-that-goes-on-and-on-and-on',
    'API_KEY=short and a task-list-that-goes-on-and-on-and-on',
    {},
  ],
])('takes the secrets out of %s', (typed, text, env) => {
  const found = captureSecrets(typed, (name) => `<${name}>`);
  expect([found.text, found.env]).toEqual([text, env]);
});

describe('the reply', () => {
  const plain: TurnResult = {
    ...{ text: '', finishReason: 'stop', tools: [], sha: null, screenshots: [], scenario: 'change' },
    usage: { input: 0, output: 0, cached: 0 },
  };
  const broken = { ok: false, repaired: false, output: 'wrong' };
  const interrupted = (error: string) => appText('session.interrupted', { error });

  test.each<[Partial<TurnResult>, object]>([
    [{ ask: { question: 'Which?', options: [] } }, { text: '', turnOutcome: 'complete' }],
    [
      { finishReason: 'aborted', verify: broken },
      { text: appText('session.stopped'), turnOutcome: 'aborted' },
    ],
    [
      { finishReason: 'error', error: humanizeModelError("You have reached today's limit", 'en') },
      { text: interrupted("You have reached today's limit"), failureKind: 'quota' },
    ],
    [
      { finishReason: 'error', error: humanizeModelError('fetch failed', 'id'), text: 'So far' },
      {
        text: `So far\n\n${interrupted(modelErrorTexts.id.network ?? '')}${appText('session.retryHint')}`,
        failureKind: 'model',
      },
    ],
    [{ finishReason: 'tool-calls' }, { turnOutcome: 'error', failureKind: 'tooLong' }],
    [{ finishReason: 'content-filter' }, { turnOutcome: 'error', failureKind: 'filtered' }],
    [
      { finishReason: 'tool-calls', action: { kind: 'publish_web', reason: 'r' } },
      { turnOutcome: 'complete', unchanged: undefined },
    ],
    [{ tools: [{ name: 'read_file', ok: true }] }, { turnOutcome: 'complete', unchanged: true }],
    [{ tools: [{ name: 'run_command', ok: true }] }, { unchanged: undefined }],
    [
      { text: 'Done', verify: broken },
      { turnOutcome: 'error', failureKind: 'validation', checks: [broken] },
    ],
    [{ verify: broken, previewCheck: { ...broken, pages: 1, clicks: 0 } }, { failureKind: 'preview' }],
    [
      { quality: { hygiene: { ok: false, repaired: false, problems: ['a', 'b'] } } },
      { turnOutcome: 'complete', checks: [{ kind: 'hygiene', ok: false, count: 2, output: 'a\nb' }] },
    ],
  ])('to %j', (result, expected) => {
    expect(replyOf({ ...plain, ...result }, false)).toMatchObject(expected);
  });
});

test('what is said to a turn is delivered, withdrawn or handed back, however early or late it comes', async () => {
  const turns = new RunningTurns();
  const queue = new Set<string>();
  const agent = { steer: (id: string) => void queue.add(id), unsteer: (id: string) => queue.delete(id) };
  await turns.run('p', async (turn) => {
    await expect(turns.run('p', async () => {})).rejects.toThrow(appText('chat.busyEdit'));
    const early = turn.steer('early')?.id ?? '';
    await turn.whileListening(agent, async () => {
      turn.markDelivered([...queue]);
      queue.clear();
      expect(turn.unsteer(early)).toBe(false);
      expect(turn.unsteer(turn.steer('never mind')?.id ?? '')).toBe(true);
      turn.steer('after the last step');
    });
    turn.steer('while the reply is stored');
    expect(turn.delivered()).toMatchObject([{ text: 'early', steer: 'delivered' }]);
    expect(turn.close()).toEqual(['after the last step', 'while the reply is stored']);
    expect([turn.steer('too late'), queue.size]).toEqual([null, 0]);
  });
  expect(turns.anyBusy()).toBe(false);
});

test('what is typed outlasts a restart, but for what has reached the chat since it was last told', async () => {
  const folder = await testFolder();
  const before = { ...newMessage('user', 'Go on'), createdAt: '2025-01-01T00:00:00.000Z' };
  const sent = `Use ${deepseek}`;
  const words = [{ text: 'steered', steerId: 'steer' }, { text: 'Go on' }, { text: sent }];
  await new UnsentFile(folder, testKeyring()).keep('shop', words);
  const after = new UnsentFile(folder, testKeyring());
  const unsentAmong = (...messages: ChatMessage[]) => after.read(async () => [before, ...messages]);
  expect(await unsentAmong()).toEqual({ shop: `steered\nGo on\n${sent}` });
  const steered = { ...before, id: 'steer', text: 'steered' };
  const text = `${findSecrets(sent).text} for the assistant`;
  const stored = { ...newMessage('user', text), createdAt: '2100-01-01T00:00:00.000Z' };
  expect(await unsentAmong(steered, stored)).toEqual({ shop: 'Go on' });
  await after.keep('shop', []);
  expect(await unsentAmong()).toEqual({});
});
