import type { Clock } from './clock.ts';

/** A clock whose pauses take no time. */
export function rushingClock(start = Date.now()): Clock {
  let time = start;
  return {
    now: () => time,
    async sleep(ms) {
      time += ms;
    },
  };
}

/** The clock of a run that ends before its first pause is over. */
export const stoppedClock = (time = Date.now()): Clock => ({
  now: () => time,
  sleep: () => new Promise(() => {}),
});
