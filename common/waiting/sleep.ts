import { setTimeout as wait } from 'node:timers/promises';

export type Sleep = (ms: number, signal?: AbortSignal) => Promise<void>;

/** Rejects with the signal's reason when it is aborted. */
export const sleep: Sleep = async (ms, signal) => {
  signal?.throwIfAborted();
  await wait(ms, undefined, { signal }).catch((error) => {
    throw signal?.aborted ? signal.reason : error;
  });
};

/** A repeating timer that does not keep the process alive. Answers the function that stops it. */
export function every(ms: number, run: () => void): () => void {
  const timer = setInterval(run, ms);
  timer.unref();
  return () => clearInterval(timer);
}

/** A single timer that does not keep the process alive. Answers the function that stops it. */
export function after(ms: number, run: () => void): () => void {
  const timer = setTimeout(run, ms);
  timer.unref();
  return () => clearTimeout(timer);
}

/** Like `after`, for a limit on work: the work stands still while the computer sleeps, so that uses up a tenth at most. */
export function afterAwake(ms: number, run: () => void): () => void {
  let left = 10;
  // However many ticks a sleep has swallowed, one comes after it.
  const stop = every(ms / left, () => {
    left -= 1;
    if (left > 0) return;
    stop();
    run();
  });
  return stop;
}
