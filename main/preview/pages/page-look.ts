import { sourceOf } from '../../../common/source-of.ts';
import { pollUntil } from '../../../common/waiting/poll-until.ts';
import type { HiddenPage } from '../../../desktop/windows.ts';
import { type Clock, realClock } from './clock.ts';
import { pageLook } from './in-page/page-look.ts';
import { isMostlyOneColor } from './one-color.ts';

export type PageLook = 'error' | 'loading' | 'blank' | '';

/** Answers "error", "loading" or an empty text. */
const pageLookScript = sourceOf(pageLook);

const bodyText = 'document.body.innerText.trim()';
const loadingWait = { everyMs: 1000, timeoutMs: 10_000 };
const everyPixel = 7;

/** What is wrong with how a page looks. It gets some ten seconds to finish loading. */
export async function judgePageLook(page: HiddenPage, clock: Clock = realClock): Promise<PageLook> {
  const settled = await pollUntil(
    async () => {
      const look = await page.run<'error' | 'loading' | ''>(pageLookScript).catch(() => '' as const);
      return look === 'loading' ? undefined : look;
    },
    { ...loadingWait, ...clock },
  );
  if (settled !== undefined) return settled;
  if (await page.run<string>(bodyText).catch(() => '')) return 'loading';
  const picture = await page.pixels().catch(() => undefined);
  return picture && isMostlyOneColor(picture.rgba, everyPixel) ? 'blank' : '';
}
