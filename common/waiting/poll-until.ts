import { sleep as realSleep, type Sleep } from './sleep.ts';

export interface PollOptions {
  everyMs: number;
  timeoutMs: number;
  signal?: AbortSignal;
  now?: () => number;
  sleep?: Sleep;
}

/** Asks again and again until there is an answer; `undefined` when the time is over. */
export async function pollUntil<T>(
  ask: () => Promise<T | undefined> | T | undefined,
  { everyMs, timeoutMs, signal, now = () => performance.now(), sleep = realSleep }: PollOptions,
): Promise<T | undefined> {
  const end = now() + timeoutMs;
  for (;;) {
    signal?.throwIfAborted();
    const answer = await ask();
    if (answer !== undefined) return answer;
    if (now() + everyMs > end) return undefined;
    await sleep(everyMs, signal);
  }
}
