/*
 * Tests the task worker's exchange with a page and the runner's rounds, both without a browser.
 * `runScript` puts a small automation script in place of the pack's `runSetup` and runs it in a
 * real worker, with `js` playing the page. `runnerOf` builds a runner on mocks, with a clock that
 * the test sets.
 */
import { expect, test, vi } from 'vitest';
import { signedPack } from '../../../../dev/stores/signed-pack.ts';
import type { ReleaseTask } from '../../../cloud/endpoints/release.ts';
import { appText } from '../../../settings/language.ts';
import { createOwnTaskRunner } from './own-task-runner.ts';
import { runPlayTask } from './run-play-task.ts';

const { code } = await signedPack();

/** Runs the body of an automation script, in which `ask` runs a page script. */
function runScript(body: string, js: (script: string) => Promise<string>) {
  // Answers to `ask` come back synchronously, so a body can use them like plain values.
  const script = `const app = Application('x'), ask = (javascript) => app.execute(0, { javascript }); function run() { ${body} }`;
  const page = { js, goto: vi.fn(), closed: () => false, onClosed: () => () => {} };
  const packCode = async () => `${code}\nmodule.exports.runSetup = () => execute(${JSON.stringify(script)});`;
  return runPlayTask(page, { kind: 'setup', task: {}, developerId: '1234567' }, { packCode });
}

test('a late answer is not taken for the next one', async () => {
  const late = Promise.withResolvers<string>();
  async function js(script: string) {
    if (script === 'slow') return late.promise;
    // The late answer arrives while the second command is under way, and one turn of the event
    // loop lets it be handled before that command's own answer.
    late.resolve('late');
    await new Promise(setImmediate);
    return script;
  }
  // The test itself relies on a real `setImmediate`, so only the intervals are faked.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  try {
    const slowly = (script: string) => {
      // Time moves on a turn later, when the limit on this answer is already running.
      if (script === 'slow') setImmediate(() => vi.advanceTimersByTime(119_000));
      return js(script);
    };
    expect(await runScript(`return [ask('slow'), ask('潮'), ask('third')]`, slowly)).toBe('wait,潮,third');
  } finally {
    vi.useRealTimers();
  }
});

test('an answer is cut to the shared memory, and a failed one reads as "wait"', async () => {
  const js = async (script: string) =>
    script === 'big' ? 'x'.repeat(5_000_000) : Promise.reject(new Error('gone'));
  // 4194304 is 4 × 1024 × 1024, so the 5,000,000 characters are cut to 4 MiB.
  expect(await runScript(`return [ask('big').length, ask('fails')]`, js)).toBe('4194304,wait');
});

test.each([
  ['throw new Error("No such track")', 'No such track'],
  ['process.exit()', appText('play.taskBroke')],
])('a script that does `%s` fails its task', async (body, reason) => {
  await expect(runScript(body, vi.fn())).rejects.toThrow(reason);
});

function runnerOf(tasks: ReleaseTask[]) {
  const cloud = { ownReleaseActions: vi.fn(async () => ({ tasks })), reportOwnReleaseAction: vi.fn() };
  const parts = { cloud, openConsole: vi.fn(), runTask: vi.fn(), onStatus: vi.fn(), now: vi.fn(() => 0) };
  return { ...parts, ...createOwnTaskRunner(parts) };
}

// The first kick starts a round, and the other three together ask for one more: 2. The pokes at 0
// and 61 seconds add one each, the one at 30 seconds none: 4.
test('kicks during a round make one more, and pokes count once a minute', async () => {
  const { cloud, kick, poke, now, onStatus } = runnerOf([]);
  const settled = () => new Promise(setImmediate);
  await Promise.all([kick(), kick(), kick(), kick(), settled()]);
  expect(cloud.ownReleaseActions).toHaveBeenCalledTimes(2);
  for (const time of [0, 30_000, 61_000]) {
    now.mockReturnValue(time);
    poke();
    await settled();
  }
  expect(cloud.ownReleaseActions).toHaveBeenCalledTimes(4);
  expect(onStatus).not.toHaveBeenCalled();
});

test('no failure of a task or its report ends the round', async () => {
  const { cloud, kick, openConsole } = runnerOf([
    { id: 'a', kind: 'dance' },
    { id: 'b', kind: 'audit' },
  ]);
  cloud.reportOwnReleaseAction.mockRejectedValue(new Error('offline'));
  openConsole.mockRejectedValue(new Error('x'.repeat(1000)));
  expect(await kick()).toBe(2);
  // The unknown kind fails before a console is opened, hence the single opening for two tasks.
  expect(openConsole).toHaveBeenCalledTimes(1);
  expect(cloud.reportOwnReleaseAction.mock.calls).toEqual([
    ['a', { status: 'failed', error: appText('play.taskUnknown', { kind: 'dance' }) }],
    ['b', { status: 'failed', error: 'x'.repeat(900) }],
  ]);
});
