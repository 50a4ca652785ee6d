import { afterEach, expect, test, vi } from 'vitest';
import type { BrowserSession } from '../../browser-link.ts';
import type { Bridge } from './bridge.ts';
import { watchHeartbeat } from './page-watch.ts';

afterEach(() => {
  vi.useRealTimers();
});

test.each([
  { beats: ['late', 'late'], told: 1 },
  { beats: ['late', 'answer', 'late'], told: 0 },
  { beats: ['late', 'dialog', 'late'], told: 0 },
  { beats: ['late', 'older dialog', 'late'], told: 0 },
  { beats: ['late', 'no page', 'late'], told: 0 },
  { beats: ['late', 'all late', 'late'], told: 0 },
])('a page counts as hanging only after two missed beats in a row: $beats', async ({ beats, told }) => {
  vi.useFakeTimers();
  const onHanging = vi.fn();
  const dialogs = { open: 0 };
  const never = new Promise(() => {});
  let beat: string | undefined;
  const inShell = async () => {
    beat = beats.shift();
    if (beat === 'no page') throw new Error('There is no page');
    dialogs.open = beat === 'dialog' ? 1 : 0;
    return beat === 'answer' || never;
  };
  const send = async () => (beat === 'all late' ? never : {});
  const parts = { bridge: { inShell } as unknown as Bridge, browser: { send } as unknown as BrowserSession };
  const stop = watchHeartbeat({ ...parts, dialogs }, onHanging);
  await vi.advanceTimersByTimeAsync(5_000);
  while (beats.length > 0) {
    if (beats[0] === 'older dialog') {
      dialogs.open = 1;
      beats.shift();
    }
    await vi.advanceTimersByTimeAsync(10_000);
    dialogs.open = 0;
  }
  stop();
  expect(onHanging).toHaveBeenCalledTimes(told);
});
