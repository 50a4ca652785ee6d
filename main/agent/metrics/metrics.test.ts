import { expect, test } from 'vitest';
import type { TurnStep } from '../../../shared/records/session-event.ts';
import { extractGateIssues, scrubIssueText } from './gate-issues.ts';
import { makeRecordTurnEvent } from './record-turn-event.ts';

test.each([
  [
    'typecheck',
    "a.ts(1,2): error TS2304: Cannot find name 'x'.\nb.ts(3,4): error TS2304: Again.",
    ['TS2304'],
  ],
  [
    'hygiene',
    'src/a.ts: 文件 900 行\nsrc/b.ts:3,7: 2 处 any\n\nsrc/c.ts: odd',
    ['file-too-long', 'no-any', 'other'],
  ],
  [
    'tests',
    "Error: Cannot find module './x' at /home/nina/shop/a.ts:12",
    ['Error:cannot find module <q> at <file>:<n>'],
  ],
  ['review', 'src/a.ts: Price 12 is not checked，so it may be negative', ['price <n> is not checked']],
  ['acceptance', 'Error: anything', []],
] as const)('groups what the %s gate has found', (kind, output, keys) => {
  expect(extractGateIssues(kind, output).map(({ key }) => key)).toEqual(keys);
});

test('no address, path or long quotation leaves the computer', () => {
  const text = `see https://shop.example/a?b  nina@example.com C:\\Users\\nina\\a.ts "${'x'.repeat(41)}" 'kept'`;
  expect(scrubIssueText(text)).toBe(`see <url> <email> <file> "…" 'kept'`);
  // The line of a bundle, as compilers quote it.
  expect(scrubIssueText('0af3'.repeat(100_000))).toHaveLength(160);
});

test('a turn is told once, at its end, though an error came on the way', async () => {
  const told: [string, Record<string, unknown>][] = [];
  const record = makeRecordTurnEvent({
    track: (name, props) => told.push([name, props]),
    templateOf: async () => 'web-next',
    now: () => 0,
  });
  const usage = (model: string) =>
    ({ type: 'usage', model, inputTokens: 10, outputTokens: 2, cachedInputTokens: 0 }) as const;
  const steps: TurnStep[] = [
    usage('before the start'),
    { type: 'turn_start' },
    { type: 'error', message: 'no summary' },
    usage('first'),
    usage('second'),
    { type: 'verify', ok: false, attempt: 0, output: 'error TS2322: Wrong.' },
    { type: 'verify', ok: true, attempt: 1, output: '' },
    { type: 'verify', kind: 'hygiene', ok: true, attempt: 0, output: '' },
    { type: 'verify', kind: 'review', ok: false, attempt: 0, count: 2, output: 'a.ts: Slow' },
    { type: 'turn_metrics', metrics: { gates: { typecheck: 7 }, toolMs: 1, modelMs: 2, llmErrors: 0 } },
    { type: 'turn_end', finishReason: 'stop' },
  ];
  for (const step of steps) record({ projectId: 'p', event: { turnId: 't', ...step } });

  await expect.poll(() => told.map(([name]) => name)).toEqual(['turn.done', 'turn.issues']);
  expect(told[0]?.[1]).toMatchObject({
    outcome: 'stop',
    model: 'first',
    input: 20,
    verify_fails: 1,
    tc: 'fixed',
    hy: 'pass',
    rv_issues: 2,
    typecheck_ms: 7,
  });
  expect(told[0]?.[1]).not.toHaveProperty('llm_errors');
  expect(told[1]?.[1]).toMatchObject({
    stack: 'web-next',
    s0: 'tc:TS2322',
    e0: 'Wrong.',
    r0: 'fixed',
    r1: 'open',
  });
});
