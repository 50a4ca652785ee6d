import { afterEach, expect, test, vi } from 'vitest';
import { tellSilence } from './tell-silence.ts';

afterEach(() => vi.useRealTimers());

test('a silent cloud is told once, and again when it answers', () => {
  vi.useFakeTimers();
  const told = vi.fn();
  const progress = tellSilence(told);
  const building = { phase: 'building' } as const;
  progress.tell(building);
  vi.advanceTimersByTime(8_000);
  progress.heard();
  vi.advanceTimersByTime(8_000);
  expect(told.mock.calls).toEqual([[building]]);
  vi.advanceTimersByTime(60_000);
  progress.heard();
  progress.end();
  vi.advanceTimersByTime(60_000);
  expect(told.mock.calls).toEqual([[building], [{ ...building, silent: true }], [building]]);
});
