import { expect, onTestFinished, test } from 'vitest';
import { killGroup, startProgram } from './run-program.ts';

test('a child does not outlive a process that is killed', async () => {
  // The child shares the parent's output, which is therefore closed only when both are gone.
  const parent = `
    const { endWithUs } = await import(${JSON.stringify(import.meta.resolve('./end-with-us.ts'))});
    const { spawn } = await import('node:child_process');
    endWithUs(spawn(process.execPath, ['-e', 'setInterval(() => {}, 1000)'], { stdio: 'inherit' }));
    console.log('started');
    process.kill(process.pid, 'SIGKILL');`;
  const { pid = Number.NaN, done } = startProgram(process.execPath, ['--input-type=module', '-e', parent], {
    timeoutMs: 60_000,
  });
  onTestFinished(() => killGroup(pid, 'SIGKILL'));
  expect(await done).toMatchObject({ ended: undefined, output: 'started' });
});
