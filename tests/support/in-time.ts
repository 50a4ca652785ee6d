import type { Locator } from 'playwright-core';
import { expect } from 'vitest';
import type { RunningTova } from './start-tova.ts';

const minute = 60_000;

/** Lets time pass, in the cloud and for the window's polls, until this is shown. Install the page's clock first. */
export async function inTime({ cloud, page }: RunningTova, shown: Locator): Promise<Locator> {
  await expect
    .poll(
      async () => {
        if (await shown.isVisible()) return true;
        await cloud.forward(minute);
        await page.clock.fastForward(16_000);
        return false;
      },
      { interval: 500 },
    )
    .toBe(true);
  return shown;
}
