import { expect, test, vi } from 'vitest';
import { makeTranslator } from '../../../shared/messages/translate.ts';
import { releaseMessages } from '../../messages/release/release-messages.ts';
import { approvalWaitText } from '../google-play/pieces/approval-wait.ts';
import { padChoiceOptions } from '../listing/choices/release-choice.ts';
import { marketsIn } from '../listing/markets/market-search.ts';
import { shotSkipSummary } from '../listing/screenshots/capture-shots.ts';
import { fieldLabel } from './release-words.ts';

vi.mock('../../ui/bridge.ts', () => ({ velmora: { forcedLocale: 'zh' } }));
const t = makeTranslator(releaseMessages, 'zh');

test.each([
  [0, true, '在等 Ida 确认 · 刚提交'],
  [3, true, '在等 Ida 确认 · 已等 3 小时'],
  [4, true, '在等 Ida 确认 · 已等 4 小时 · 等得有点久了，可以直接联系对方'],
  [1, false, '在等 Ida 确认 · 已等 1 小时 · 通知没发出去，请直接联系对方'],
])('a task that has waited %i hours, holder told: %s', (hours, notified, text) => {
  const task = { createdAt: new Date(0).toISOString(), notified };
  expect(approvalWaitText(t, task, { self: false, name: 'Ida' }, hours * 3_600_000)).toBe(text);
});

test.each([
  ['印尼', 'ID'],
  [' GERMANY ', 'DE'],
  ['jerman', 'DE'],
  ['nowhere', ''],
])('searching for "%s" finds %s', (text, codes) => {
  expect(
    marketsIn('id-ID')
      .search(text)
      .flatMap(({ found }) => found)
      .join(),
  ).toBe(codes);
});

test('too few suggestions are filled up to three, without a twin', () => {
  expect(padChoiceOptions('health', [{ id: 'activity' }]).map(({ id }) => id)).toEqual([
    'activity',
    'nutrition',
    'sleep',
  ]);
});

test('labels lose their limits, and skipped pages get their reasons in words', () => {
  expect(['title', 'ads'].map((field) => fieldLabel(t, field))).toEqual(['应用名称', '是否包含广告']);
  expect(shotSkipSummary(['/a: timeout', '/b: 500 /api/me', '/c', '/d', '/e'], t)).toBe(
    '\n没截的页面：/a(超时);/b(500 /api/me);/c;/d…',
  );
});
