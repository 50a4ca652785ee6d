import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { noticeStall } from './notice-stall.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('an installation has stalled when nothing arrives after an error', () => {
  const onStall = vi.fn();
  const take = noticeStall(onStall);
  const pass = (line: string) => {
    take(line);
    vi.advanceTimersByTime(30_000);
  };
  pass('Downloading expo: 0.00 B/6.40 MB');
  pass('Will retry in 10s. 1 retries left.');
  pass('Progress: resolved 519, reused 0, downloaded 124, added 96');
  pass('Will retry in 10s. 1 retries left.');
  expect(onStall).not.toHaveBeenCalled();
  pass('Will retry in 1m. 0 retries left.');
  expect(onStall).toHaveBeenCalledOnce();
});
