import { setTimeout as wait } from 'node:timers/promises';
import type { Sleep } from '../../../common/waiting/sleep.ts';

export interface Clock {
  now(): number;
  sleep: Sleep;
}

/** A watch goes on after the next start, so its pauses don't keep the process alive. */
export const watchersClock: Clock = { now: Date.now, sleep: (ms) => wait(ms, undefined, { ref: false }) };
