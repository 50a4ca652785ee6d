/** Longer than a pause between two looks together with the request that follows it. */
const longestStepMs = 60_000;

/** Tells whether this time is over. None of it passes while the computer sleeps: nothing could be asked meanwhile. */
export function countdown(ms: number, now: () => number = () => performance.now()): () => boolean {
  let left = ms;
  let last = now();
  return () => {
    const time = now();
    left -= Math.min(time - last, longestStepMs);
    last = time;
    return left <= 0;
  };
}
