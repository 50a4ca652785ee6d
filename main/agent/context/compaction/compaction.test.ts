import type { ModelMessage } from 'ai';
import { expect, test } from 'vitest';
import { startTestCloud } from '../../../../dev/cloud/control/test-cloud.fixture.ts';
import { promptMarker } from '../../../models/markers.ts';
import { cloudModel } from '../../turn/session.fixture.ts';
import { compactHistory } from './compact.ts';
import { slimHistory } from './slim-history.ts';
import { splitForCompaction } from './split.ts';
import { parseCompactionSummary } from './summary.ts';
import { buildTranscript } from './transcript.ts';

const { cloud, control } = await startTestCloud();
const model = cloudModel(cloud.url, (await control.signIn()).access_token, 'deepseek-flash');

/** Turns that each write a file of that size. */
const turns = (count: number, chars: number, answer = 'ok') =>
  Array.from({ length: count }).flatMap((_, n): ModelMessage[] => {
    const call = { toolCallId: `${n}`, toolName: 'write_file' };
    const input = { path: `src/file${n}.ts`, content: 'x'.repeat(chars) };
    return [
      { role: 'user', content: `wish ${n}\n\n【代码地图】a.ts` },
      { role: 'assistant', content: [{ type: 'tool-call', ...call, input }] },
      { role: 'tool', content: [{ type: 'tool-result', ...call, output: { type: 'text', value: answer } }] },
    ];
  });

test('only a long history is slimmed, and never its last three turns', () => {
  const short = turns(5, 20_000);
  expect(slimHistory(short)).toEqual(short);
  const history = turns(4, 40_000);
  const slim = slimHistory(history);
  expect(JSON.stringify(slim[1])).toMatch(/"x{600}\\n…\[旧回合内容已折叠 39100 字.*\\nx{300}"/);
  expect(slim.slice(3)).toEqual(history.slice(3));
});

test.each([
  { history: turns(10, 10), recent: 12 },
  { history: turns(10, 70_000), recent: 6 },
  { history: turns(2, 10), recent: 3 },
  { history: turns(1, 10), recent: undefined },
])('the cut falls before a wish and keeps $recent messages', ({ history, recent }) => {
  expect(splitForCompaction(history, 400_000)?.recent.length).toBe(recent);
});

test('a last turn that is too large by itself loses the ends of its results', () => {
  const split = splitForCompaction(turns(2, 10, 'y'.repeat(200_000)), 400_000);
  expect(JSON.stringify(split?.recent)).toMatch(/"y{8000}\\n…/);
});

test('a transcript gives up the tools of its middle before any wish', () => {
  const history = turns(30, 10);
  const budget = buildTranscript(history).length - 300;
  const text = buildTranscript(history, budget);
  expect(text.length).toBeLessThanOrEqual(budget);
  expect(text.match(/wish/g)).toHaveLength(30);
  expect(text).not.toMatch(/代码地图|file5\.ts/);
  expect(buildTranscript(history, 500)).toHaveLength(500);
});

test.each([
  ['## 摘要\nS\n## 用户要求与决定\n- new', 'S', '- new'],
  ['## 用户要求与决定\n- 无\n## 摘要\nS', 'S', '- old'],
  ['S', 'S', '- old'],
  [`## 用户要求与决定\n${'a'.repeat(3000)}\n${'b'.repeat(2000)}\n## 摘要\nS`, 'S', 'a'.repeat(3000)],
])('summary %# is taken apart', (answer, summary, decisions) => {
  expect(parseCompactionSummary(answer, '- old\n')).toEqual({ summary, decisions });
});

test.each([
  { chars: 50_000, second: 'nothing', compacted: false },
  { chars: 50_000, second: 'file6.ts file5.ts file4.ts file3.ts', compacted: true },
  { chars: 65_000, second: 'nothing', compacted: true },
])('a summary that misses the edited files is asked for again: %j', async ({ chars, second, compacted }) => {
  await control.model(
    { answers: [{ text: 'nothing' }] },
    { when: { text: '漏掉了' }, answers: [{ text: second }] },
  );
  const system = () => promptMarker({ kind: 'compact' });
  expect((await compactHistory(turns(10, chars), { model, system }, '')) !== undefined).toBe(compacted);
});
