import { type Sleep, sleep } from '../../../common/waiting/sleep.ts';

export interface Clock {
  now(): number;
  sleep: Sleep;
}

export const realClock: Clock = { now: () => performance.now(), sleep };

/** Its waits end with an error as soon as the signal is aborted. */
export const clockUntil = (signal: AbortSignal | undefined, clock: Clock): Clock => ({
  now: clock.now,
  sleep: (ms) => clock.sleep(ms, signal),
});
