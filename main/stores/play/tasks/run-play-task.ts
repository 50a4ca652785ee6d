/*
 * Lets a release script run in a worker thread while this side works the page for it. The worker
 * posts messages; a page command is answered through the shared channel, while `done` and `error`
 * settle one promise. The time limit, a closed page and the worker's own end can settle it as
 * well, and whichever comes first decides the result.
 */
import { Worker } from 'node:worker_threads';
import { after } from '../../../../common/waiting/sleep.ts';
import { within } from '../../../../common/waiting/within.ts';
import {
  answerWaitMs,
  makeChannel,
  type PlayTaskInput,
  type WorkerInput,
  type WorkerMessage,
  writeAnswer,
} from '../../../../worker/protocol.ts';
import { AppError } from '../../../operations/errors.ts';
import { appText } from '../../../settings/language.ts';
import type { ConsolePage } from '../chrome/console-page.ts';

const playTaskTimeLimitMs = 1_080_000;
/** Before the worker stops waiting, or it would take a late answer for that of its next command. */
const answerWithinMs = answerWaitMs - 5000;

export interface PlayTaskOptions {
  /** The checked text of the store scripts. */
  packCode(): Promise<string>;
  onStep?(step: string): void;
  limitMs?: number;
}

const startPlayTaskWorker = (workerData: WorkerInput) =>
  new Worker(new URL('../../../../worker/play-task.ts', import.meta.url), { workerData });

/** Runs one release script in a thread of its own, carries out its commands on the page, and answers its evidence. */
export async function runPlayTask(
  page: Pick<ConsolePage, 'js' | 'goto' | 'closed' | 'onClosed'>,
  input: PlayTaskInput,
  { packCode, onStep, limitMs = playTaskTimeLimitMs }: PlayTaskOptions,
): Promise<unknown> {
  const channel = makeChannel();
  const worker = startPlayTaskWorker({ ...channel, input, packCode: await packCode() });
  const { promise: outcome, resolve, reject } = Promise.withResolvers<unknown>();

  async function command(op: 'js' | 'goto', arg: string): Promise<string> {
    if (page.closed()) return 'wait';
    if (op === 'js') return (await within(answerWithinMs, page.js(arg))) ?? 'wait';
    // Not awaited: `ok` means that the navigation was asked for, not that the page has loaded.
    void page.goto(arg);
    return 'ok';
  }

  // A command has to be answered even when the page fails, as the worker stands waiting; so an
  // error also becomes `wait`.
  worker.on('message', async (message: WorkerMessage) => {
    if (message.op === 'done') resolve(message.evidence);
    else if (message.op === 'error') reject(new Error(message.arg));
    else if (message.op === 'step') onStep?.(message.arg);
    else writeAnswer(channel, await command(message.op, message.arg).catch(() => 'wait'));
  });
  // A normal exit after `done` rejects too, without effect, since the promise is already settled.
  worker.on('error', reject).on('exit', () => reject(new AppError('play.taskBroke')));
  const stopClock = after(limitMs, () =>
    reject(new AppError('play.taskTooLong', { minutes: Math.round(limitMs / 60_000) })),
  );
  const stopWatching = page.onClosed(() =>
    reject(new AppError('play.windowClosed', { suffix: appText('play.notFinished') })),
  );
  try {
    return await outcome;
  } finally {
    stopClock();
    stopWatching();
    // Stops even a script caught in an endless loop, whichever way the task ended.
    await worker.terminate();
  }
}
