import { expect, test } from 'vitest';
import { runProgram, startProgram } from './run-program.ts';

const node = process.execPath;

test('merges lines without colours and keeps the end', async () => {
  const lines: string[] = [];
  const script =
    "console.log('\\u001b[31mred\\u001b[0m'); console.error('two'); process.stdout.write('end'); process.exitCode = 3";
  const result = await runProgram(node, ['-e', script], { onLine: (line) => lines.push(line), keep: 8 });
  expect(lines.sort()).toEqual(['end', 'red', 'two']);
  expect(result.code).toBe(3);
  expect(result.output.length).toBeLessThanOrEqual(8);
});

test('ends everything the program started', async () => {
  // The grandchild holds the output open, so the run can only settle once that one is gone too.
  const child =
    "require('node:child_process').spawn(process.execPath, ['-e', 'setInterval(() => {}, 1000)'], { stdio: 'inherit' }); console.log('up'); setInterval(() => {}, 1000)";
  let tell = () => {};
  const up = new Promise<void>((resolve) => {
    tell = resolve;
  });
  const program = startProgram(node, ['-e', child], { onLine: tell });
  await up;
  expect((await program.stop()).ended).toBe('stopped');
});

test('ends what a program has left running', async () => {
  const leave =
    "require('node:child_process').spawn(process.execPath, ['-e', 'setInterval(() => {}, 1000)'], { stdio: 'inherit' }); process.exit()";
  expect((await runProgram(node, ['-e', leave], { timeoutMs: 500 })).ended).toBe('timeout');
});

test('tells why it ended and refuses a missing program', async () => {
  const forever = ['-e', 'setInterval(() => {}, 1000)'];
  expect((await runProgram(node, forever, { timeoutMs: 50 })).ended).toBe('timeout');
  expect((await runProgram(node, forever, { signal: AbortSignal.abort() })).ended).toBe('aborted');
  await expect(runProgram('/no/such/program', [])).rejects.toThrow('ENOENT');
});

test('a program that takes its end calmly has not done its work', async () => {
  const calm = "process.on('SIGTERM', () => process.exit(0)); console.log('up'); setInterval(() => {}, 1000)";
  const stop = new AbortController();
  const onLine = () => stop.abort();
  expect(await runProgram(node, ['-e', calm], { signal: stop.signal, onLine })).toMatchObject({ code: null });
});

test('a line that never ends does not grow for ever', async () => {
  const lengths: number[] = [];
  const onLine = (line: string) => lengths.push(line.length);
  const { output } = await runProgram(node, ['-p', "'x'.repeat(5e6) + 'end'"], { keep: 5, onLine });
  expect(output).toBe('xend');
  expect(Math.max(...lengths)).toBeLessThan(3e6);
});
