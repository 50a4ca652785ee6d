import { readdir } from 'node:fs/promises';
import { setImmediate } from 'node:timers/promises';
import { expect, test } from 'vitest';
import { scheduleTools, ToolScheduler } from './scheduler.ts';
import { callerOf, folderWith, previewThatStarts } from './tools.fixture.ts';
import { createToolset } from './toolset.ts';

type Call = [name: string, input: object];
const write = (path: string): Call => ['write_file', { path }];

/** Which calls run side by side, when all that are running fail at once. */
async function waves(calls: Call[]): Promise<number[][]> {
  const scheduler = new ToolScheduler('/project');
  const running = new Map<number, () => void>();
  for (const [index, [name, input]] of calls.entries()) {
    scheduler.run(name, input, () => new Promise((_, fail) => running.set(index, fail))).catch(() => {});
  }
  const found: number[][] = [];
  for (await setImmediate(); running.size > 0; await setImmediate()) {
    found.push([...running.keys()].sort());
    for (const fail of running.values()) fail();
    running.clear();
  }
  return found;
}

test.each<[string, Call[], number[][]]>([
  ['one path, however it is spelt', [write('a'), write('b'), ['read_file', { path: './a' }]], [[0, 1], [2]]],
  [
    'several paths',
    [
      write('a'),
      write('b'),
      write('b'),
      ['write_files', { files: [{ path: 'a' }, { path: 'b' }] }],
      ['read_files', { paths: ['a', 'a'] }],
    ],
    [[0, 1], [2], [3], [4]],
  ],
  [
    'a command',
    [write('a'), ['list_files', {}], ['run_command', {}], ['list_files', {}], write('b')],
    [[0, 1], [2], [3, 4]],
  ],
  ['a call without a path', [write('a'), ['read_file', {}], write('b')], [[0], [1], [2]]],
])('keeps the order for %s', async (_name, calls, expected) => {
  expect(await waves(calls)).toEqual(expected);
});

test('Stop ends the wait for the preview, and what stood behind it never runs', async () => {
  const dir = await folderWith();
  const preview = previewThatStarts();
  const call = callerOf(scheduleTools(createToolset(dir, preview), dir));
  const stop = new AbortController();
  const calls = Promise.allSettled([
    call('start_preview', {}, stop.signal),
    call('write_file', { path: 'a', content: '' }, stop.signal),
  ]);
  await expect.poll(() => preview.state.status).toBe('starting');
  stop.abort();
  expect(await calls).toMatchObject([{ status: 'rejected' }, { status: 'rejected' }]);
  expect(await readdir(dir)).toEqual([]);
});
