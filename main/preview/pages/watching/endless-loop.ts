import { every } from '../../../../common/waiting/sleep.ts';
import { within } from '../../../../common/waiting/within.ts';
import type { HiddenPage } from '../../../../desktop/windows.ts';

/** Longer than a busy computer takes to draw a heavy page. */
const hangsAfterMs = 30_000;

/**
 * Tells of a page whose script never ends: it answers nothing, and whoever asks it would wait for ever. Answers the
 * function that stops watching.
 */
export function watchForLoop(
  page: HiddenPage,
  onHanging: (error: Error) => void,
  hangingMs = hangsAfterMs,
): () => void {
  return every(hangingMs / 6, async () => {
    const answer = page.run('1').then(
      () => true,
      () => true,
    );
    if (!(await within(hangingMs, answer))) onHanging(new Error('页面一直没有响应,很可能有停不下来的循环'));
  });
}
