import { expect, test } from 'vitest';
import { locales } from '../../shared/messages/languages.ts';
import { makeTranslator } from '../../shared/messages/translate.ts';
import type { ChatMessage, UserMessage } from '../../shared/records/chat-message.ts';
import type { TurnStep } from '../../shared/records/session-event.ts';
import { workspaceMessages } from '../messages/workspace/workspace-messages.ts';
import { filterEndpointMessages, mergeProductMessages } from './conversation/merge-messages.ts';
import { djb2Hash } from './conversation/tasks.ts';
import { liveStatusText } from './events/live-status-text.ts';
import { reduceLiveTurn, toolDetail } from './events/reduce-live-turn.ts';
import { relativeTime } from './products/relative-time.ts';
import { splitPicked } from './sending/picked-context.ts';
import { makeQueuedMessage, takeBackBatch, takeQueueBatch } from './sending/queue/queue-rules.ts';
import { projectMetaLine } from './sidebar/project-meta-line.ts';
import { app, pictures, record, site } from './state/fixtures/records.fixture.ts';
import { freshTurn, type LiveTurn } from './state/live-turn.ts';

const t = makeTranslator(workspaceMessages, 'en');

const turnAfter = (steps: TurnStep[]) =>
  steps.reduce((turn, step) => reduceLiveTurn(turn, { ...step, turnId: 't' }) ?? turn, freshTurn('t', 0));
const call = (callId: string): TurnStep => ({
  type: 'tool_call',
  callId,
  name: 'edit_file',
  input: { path: 'a.ts' },
});
const result = (callId: string, ok = true): TurnStep => ({
  type: 'tool_result',
  callId,
  name: '',
  ok,
  output: '',
});
const failedCheck = { type: 'verify', ok: false, attempt: 1, output: '' } as const;

test.each<[TurnStep[], string[], string]>([
  [[], [], 'Thinking it through'],
  [[call('a'), call('b'), result('b', false), result('?')], ['a pending', 'b fail'], 'Changing code'],
  [
    [{ type: 'compacted' }, { type: 'compacted' }],
    ['compacted-0 ok', 'compacted-1 ok'],
    'Working out the next step',
  ],
  [[failedCheck], ['verify-0 fail'], 'Fixing what the checks found'],
  [[failedCheck, { ...failedCheck, ok: true }], ['verify-0 fail', 'verify-1 ok'], 'Checking the result'],
  [[{ ...failedCheck, kind: 'review' }], ['review-0 ok'], 'Fixing what the checks found'],
  [[{ type: 'tool_call', callId: 'a', name: 'constructor', input: null }], ['a pending'], 'constructor'],
])('steps become rows and a status: %#', (steps, rows, status) => {
  const turn = turnAfter(steps);
  expect(turn.tools.map(({ callId, state }) => `${callId} ${state}`)).toEqual(rows);
  expect(liveStatusText(turn, t)).toBe(status);
});

test('after ten seconds of silence the status names what is waited for', () => {
  const sent = { ...freshTurn('', 0), heardAt: 0 };
  const statusAt = (turn: LiveTurn, now: number) => liveStatusText(turn, t, now);
  expect(statusAt(sent, 9_999)).toBe('Thinking it through');
  expect(statusAt(sent, 10_000)).toBe('Still waiting for the cloud to answer');
  expect(statusAt({ ...sent, turnId: 't' }, 10_000)).toBe('Still waiting for the model to answer');
  expect(statusAt({ ...turnAfter([call('a')]), heardAt: 0 }, 60_000)).toBe('Changing code');
  const checked = turnAfter([
    call('a'),
    result('a'),
    failedCheck,
    call('b'),
    result('b'),
    { type: 'checking' },
  ]);
  expect(statusAt({ ...checked, heardAt: 0 }, 60_000)).toBe('Checking the result');
});

test('only the end of long reasoning is kept, and nothing is without a turn', () => {
  const { reasoning } = turnAfter(
    ['a', 'b'].map((letter) => ({ type: 'reasoning', delta: letter.repeat(500) })),
  );
  expect(reasoning).toBe('a'.repeat(100) + 'b'.repeat(500));
  expect(reduceLiveTurn(undefined, { type: 'text', turnId: 't', delta: 'late' })).toBeUndefined();
});

test.each([
  [{ command: 'x'.repeat(100) }, 'x'.repeat(80)],
  [{ query: 'second', path: null, url: 'first' }, 'first'],
  [{ path: 3, url: 'not reached' }, undefined],
  ['text', undefined],
])('the detail of the input %j', (input, detail) => expect(toolDetail(input)).toBe(detail));

test('a product has one chat, of which each side shows its own part', () => {
  const user = (id: string, createdAt: string, more?: Partial<UserMessage>): ChatMessage => ({
    id,
    createdAt,
    role: 'user',
    text: '',
    ...more,
  });
  const shared = { productTurnId: 'p' };
  const pages = [
    { projectId: 'site', messages: [user('both', '1', shared), user('web', '3')] },
    {
      projectId: 'app',
      messages: [
        user('both-again', '2', shared),
        user('steer', '3', { ...shared, steer: 'delivered' }),
        user('app', '4'),
      ],
    },
  ];
  const ids = (messages: readonly ChatMessage[]) => messages.map(({ id }) => id).join(' ');
  const merged = [...mergeProductMessages(pages), user('unsent', '5', { changeScope: 'app' })];
  expect(ids(merged)).toBe('both steer web app unsent');
  expect(ids(filterEndpointMessages(merged, [site, app], app, pages))).toBe('both steer app unsent');
  expect(ids(filterEndpointMessages(merged, [site, app], site, pages))).toBe('both steer web');
});

const queueOf = (images: number[]) =>
  images.map((count, n) => makeQueuedMessage('shop', { text: 'ABC'.charAt(n), images: pictures(count) }));

test.each([
  [[0, 3, 2], 4, 'A\nB', 3, 1],
  [[0, 3, 2], 2, 'A', 0, 2],
  [[4, 0, 1], 2, 'A\nB', 4, 1],
])('a queue with %j images and room for %i', (images, capacity, text, taken, left) => {
  const batch = takeQueueBatch(queueOf(images), capacity);
  expect([batch.text, batch.images.length, batch.rest.length]).toEqual([text, taken, left]);
});

test('nothing is taken back that the composer has no room for', () => {
  const queue = queueOf([2, 0]);
  expect(takeBackBatch(queue, 3)).toEqual({ text: '', images: [], rest: queue });
});

const hour = 3_600_000;
test.each([
  [59_000, 'just now'],
  [24 * hour - 60_000, '23 h ago'],
  [47 * hour, 'yesterday'],
  [48 * hour, '2 days ago'],
  [30 * 24 * hour, '3/7'],
])('%i ms ago', (ago, text) => {
  const then = new Date(2026, 2, 7, 12).getTime();
  expect(relativeTime(then, t, then + ago)).toBe(text);
});

test('an endpoint is described by its kind, languages and origin', () => {
  const web = record('web', { targets: ['h5'], languages: ['zh', 'en'] });
  const made = {
    ...app,
    source: { kind: 'web', projectId: 'web', projectName: 'Shop', strategy: 'native' },
  } as const;
  const wrapped = {
    ...app,
    source: { kind: 'site', siteUrl: 'https://a.example/x', strategy: 'shell' },
  } as const;
  expect([web, made, wrapped].map((project) => projectMetaLine(project, t, [web, made]))).toEqual([
    'Website · phone only · ZH/EN · has an app',
    'Mobile app · made from “Shop”',
    'Mobile app · wraps a.example',
  ]);
});

test('stored keys of task lists keep their hash', () => {
  expect(['', 'abc'].map(djb2Hash)).toEqual(['45h', '3772q3']);
});

test.each(locales)(
  'words about an element of the preview are told from the line before them: %s',
  (locale) => {
    const t = makeTranslator(workspaceMessages, locale);
    const place = { path: 'main > p', page: '/', heading: 'Prices (2)' };
    const picked = { tag: 'button', text: '「Save」, “all” (2) > -', ...place };
    const context = t('picker.context', { ...picked, heading: t('picker.heading', picked) });
    expect(splitPicked(`${context}\nBigger\nplease`)).toEqual({ words: 'Bigger\nplease', picked });
  },
);
