import { setImmediate as nextTurn } from 'node:timers/promises';
import { expect, test, vi } from 'vitest';
import { afterAwake } from './sleep.ts';

test('work that stood still with the computer is not late at once', async () => {
  const late = vi.fn();
  afterAwake(100, late);
  // As after a sleep: all timers are due before anything else is heard.
  Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, 150);
  await nextTurn();
  await nextTurn();
  expect(late).not.toHaveBeenCalled();
  await vi.waitFor(() => expect(late).toHaveBeenCalledOnce());
});
