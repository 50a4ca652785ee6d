import { expect, test } from 'vitest';
import type { UpdaterState } from '../../shared/bridge/areas/app.ts';
import type { UsageByApp } from '../../shared/bridge/areas/cloud.ts';
import { makeTranslator } from '../../shared/messages/translate.ts';
import type { ProjectRecord } from '../../shared/records/project.ts';
import type { TurnStep } from '../../shared/records/session-event.ts';
import { workspaceMessages } from '../messages/workspace/workspace-messages.ts';
import { parseMemoryItems } from './memory-items.ts';
import { type ForcedStep, forcedStep, noteLines, showsUpdateBanner } from './updates/update-rules.ts';
import { dayLabel, productLabel, usageByProduct, zeroUsage } from './usage/usage-figures.ts';
import { noLiveUsage, reduceLiveUsage } from './usage/use-live-usage.ts';

test('only a dash with a space behind it is a bullet of the memory', () => {
  expect(parseMemoryItems('  - tea \r\n\n* star\n-dash\n- ')).toEqual(['tea', '* star', '-dash']);
});

test('usage is told per product, by the name it has now', () => {
  const row = (key: string, tokens: number, more: Partial<UsageByApp>): UsageByApp => ({
    ...zeroUsage,
    key,
    name: '',
    tokens,
    calls: 1,
    ...more,
  });
  const by_app = [
    row('a', 100, { name: 'Old name', local_project_id: 'p' }),
    row('', 150, { name: 'Ignored' }),
    row('b', 100, { local_project_id: 'p' }),
    row('c', 30, { name: 'Elsewhere', mode: 'game' }),
    row('d', 1, {}),
  ];
  const here = { id: 'p', name: 'Fernwood', kind: 'mobile' } as ProjectRecord;
  const t = makeTranslator(workspaceMessages, 'en');
  const rows = usageByProduct({ by_app, total: { ...zeroUsage, tokens: 381 } });
  expect(rows.map((one) => [productLabel(one, [here], t), one.calls, one.share])).toEqual([
    ['Fernwood · App', 2, 52.5],
    [t('usage.noApp'), 1, 39.4],
    ['Elsewhere · Game', 1, 7.9],
    [t('usage.unknownApp'), 1, 0.3],
  ]);
});

test.for([
  ['2026-03-04', 7, '03/04'],
  ['2026-03-04', 30, ''],
  ['2026-03-05', 30, '03/05'],
  ['2026-03-08', 30, '03/08'],
] as const)('%s of %i days is labelled "%s"', ([date, days, label]) => {
  expect(dayLabel(date, '2026-03-08', days)).toBe(label);
});

test('live usage counts only the calls that used something', () => {
  const used = (inputTokens: number): TurnStep => ({
    type: 'usage',
    inputTokens,
    outputTokens: 0,
    cachedInputTokens: inputTokens / 2,
    model: '',
  });
  const live = [{ type: 'turn_start' } as const, used(10), used(0)].reduce(
    (now, step, at) => reduceLiveUsage(now, { ...step, turnId: 'a' }, at),
    noLiveUsage,
  );
  expect(live).toEqual({
    runningTurns: ['a'],
    gulp: { tokens: 10, at: 1 },
    extra: { input: 10, output: 0, cached: 5, tokens: 10, calls: 1 },
  });
});

const update: UpdaterState = { status: 'idle', current: '0.1.0', version: '0.1.1', manualUrl: 'https://x' };

test.for<[Partial<UpdaterState>, confirmed: boolean, ForcedStep]>([
  [{ status: 'downloading', needsMove: true }, false, 'progress'],
  [{ status: 'downloaded' }, true, 'progress'],
  [{ status: 'downloaded' }, false, 'go'],
  [{ status: 'error', needsMove: true }, false, 'move'],
  [{ status: 'error', cannotAutoInstall: true }, false, 'manual'],
  [{ status: 'error', cannotAutoInstall: true, manualUrl: '' }, true, 'failed'],
  [{ status: 'available', version: undefined }, false, 'finding'],
])('a forced update in %o (confirmed: %s) leads to %s', ([state, confirmed, step]) => {
  expect(forcedStep({ ...update, ...state }, confirmed)).toBe(step);
});

test.for<[Partial<UpdaterState>, busy: boolean, shown: boolean]>([
  [{ status: 'downloaded' }, false, true],
  [{ status: 'downloaded' }, true, false],
  [{ status: 'downloading' }, true, true],
  [{ status: 'error', error: 'cut' }, false, true],
  [{ status: 'error', error: 'offline', version: undefined }, false, false],
])('the update banner for %o (busy: %s) shows: %s', ([state, busy, shown]) => {
  expect(showsUpdateBanner({ ...update, ...state }, busy)).toBe(shown);
});

test('release notes lose their bullets and end after eight lines', () => {
  expect(noteLines(`- one\r\n\n*two\n${'more\n'.repeat(9)}`)).toEqual([
    'one',
    'two',
    ...Array(6).fill('more'),
  ]);
});
