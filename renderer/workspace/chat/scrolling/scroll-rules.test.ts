/*
 * Checks when a scroll makes the view let go of the newest output or take hold of it again.
 */
import { expect, test } from 'vitest';
import { followsAfterScroll } from './scroll-rules.ts';

// The end lies at 1500 - 500 = 1000. Stopping at 990 leaves 10 below, not under 2, and lets go;
// 950 leaves 50, under 80, and takes hold.
test.each([
  ['a few pixels up let go', true, 1000, 990, false],
  ['a list that has shrunk is still followed', true, 1200, 1000, true],
  ['text that outran our own scroll is still followed', true, 500, 600, true],
  ['coming down near the end takes hold', false, 800, 950, true],
  ['coming down from afar does not', false, 100, 500, false],
])('%s', (_, followed, lastTop, scrollTop, follows) => {
  expect(followsAfterScroll(followed, lastTop, { scrollTop, scrollHeight: 1500, clientHeight: 500 })).toBe(
    follows,
  );
});
