/** What the work gives, or the signal's reason as soon as it is aborted. The work itself goes on. */
export async function orStopped<T>(work: PromiseLike<T>, signal?: AbortSignal): Promise<T> {
  const stopped = Promise.withResolvers<never>();
  const stop = () => stopped.reject(signal?.reason);
  if (signal?.aborted) stop();
  else signal?.addEventListener('abort', stop, { once: true });
  try {
    return await Promise.race([stopped.promise, work]);
  } finally {
    signal?.removeEventListener('abort', stop);
  }
}
