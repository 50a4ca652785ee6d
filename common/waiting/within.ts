import { afterAwake } from './sleep.ts';

/** What the promise gives within that time; `undefined` when it is late or the signal ends the wait. */
export async function within<T>(
  ms: number,
  promise: Promise<T>,
  signal?: AbortSignal,
): Promise<T | undefined> {
  const over = Promise.withResolvers<undefined>();
  const giveUp = () => over.resolve(undefined);
  const stopClock = afterAwake(ms, giveUp);
  if (signal?.aborted) giveUp();
  else signal?.addEventListener('abort', giveUp, { once: true });
  try {
    return await Promise.race([promise, over.promise]);
  } finally {
    stopClock();
    signal?.removeEventListener('abort', giveUp);
  }
}
