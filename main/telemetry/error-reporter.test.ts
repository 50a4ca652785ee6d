import { spawn } from 'node:child_process';
import { expect, test, vi } from 'vitest';
import { AppError, CloudError } from '../operations/errors.ts';
import { ErrorReporter, type TelemetryErrorReport } from './error-reporter.ts';

function start() {
  const clock = { now: 1_000_000 };
  const send = vi.fn(async (_report: TelemetryErrorReport) => true);
  const reporter = new ErrorReporter({
    version: '1.2.3',
    packaged: false,
    shellVersion: () => '140',
    send,
    now: () => clock.now,
  });
  return { clock, send, reporter };
}

test('one failure is told once in ten minutes by each side', () => {
  const { reporter, send, clock } = start();
  const fail = (ending: string) => reporter.report('desktop-main', new Error('x'.repeat(120) + ending));
  fail('1');
  clock.now += 5 * 60_000;
  fail('2');
  reporter.fromRenderer({ message: 'x'.repeat(120), stack: 'at page' });
  expect(send).toHaveBeenCalledTimes(2);
  clock.now += 6 * 60_000;
  fail('3');
  expect(send).toHaveBeenCalledTimes(3);
  expect(send.mock.calls[1]?.[0]).toMatchObject({
    source: 'desktop-renderer',
    stack: 'at page',
    app_version: '1.2.3',
    context: { packaged: false, shell: '140' },
  });
});

test('of many different failures the first is forgotten first', () => {
  const { reporter, send } = start();
  for (let index = 0; index <= 200; index++) reporter.report('desktop-main', `failure ${index}`);
  reporter.report('desktop-main', 'failure 1');
  expect(send).toHaveBeenCalledTimes(201);
  reporter.report('desktop-main', 'failure 0');
  expect(send).toHaveBeenCalledTimes(202);
});

test.each([
  [{ why: 'unknown' }, '{"why":"unknown"}'],
  [undefined, 'unknown'],
  [new Error('y'.repeat(5000)), 'y'.repeat(2000)],
  [`Incorrect API key: sk-${'0a'.repeat(16)}`, 'Incorrect API key: [REDACTED]'],
])('the message of %s', (failure, message) => {
  const { reporter, send } = start();
  reporter.report('desktop-main', failure);
  expect(send.mock.calls[0]?.[0].message).toBe(message);
});

test.each([
  [new CloudError({ status: 404, message: 'gone' }), false],
  [new CloudError({ status: 502, message: 'down' }), true],
  [new AppError('err.projectNotFound'), false],
  [new AppError('err.invalidRequest'), true],
  [new Error('broken'), true],
  [null, true],
])('%s is worth a report: %s', (failure, worth) => {
  expect(start().reporter.worthReporting(failure)).toBe(worth);
});

/** Runs what follows `seen`, the reports so far, and an installed reporter. */
function runScript(script: string) {
  const start = `
    import { ErrorReporter } from ${JSON.stringify(import.meta.resolve('./error-reporter.ts'))};
    const seen = [];
    const send = async (report) => {
      seen.push(report.context.kind + ': ' + report.message);
    };
    new ErrorReporter({ version: '1', packaged: false, shellVersion: () => '', send }).install();
  `;
  const child = spawn(process.execPath, ['--input-type=module', '--eval', start + script]);
  const end = new Promise((resolve) => child.on('close', resolve));
  return { child, end };
}

test('failures that nobody caught are reported and the process lives on', async () => {
  const { child, end } = runScript(`
    setTimeout(() => { throw new Error('thrown'); });
    Promise.reject('rejected');
    setTimeout(() => console.log(seen.sort().join(', ')), 100);
  `);
  let output = '';
  child.stdout.on('data', (data) => {
    output += data;
  });
  expect([await end, output]).toEqual([0, 'uncaughtException: thrown, unhandledRejection: rejected\n']);
});

test('output that nobody reads any more is no failure', async () => {
  const { child, end } = runScript(`
    process.stdin.on('end', () => {
      console.error('told');
      Promise.reject('rejected');
      setTimeout(() => process.exit(seen.length), 500);
    }).resume();
  `);
  child.stdout.destroy();
  child.stderr.destroy();
  child.stdin.end();
  expect(await end).toBe(1);
});
