import { afterAll, beforeAll, expect, test } from 'vitest';
import { serveGallery } from '../support/stand-ins/serve-gallery.ts';
import { type RunningTova, startTova } from '../support/start-tova.ts';

let gallery: Awaited<ReturnType<typeof serveGallery>>;
let tova: RunningTova;
beforeAll(async () => {
  gallery = await serveGallery();
  tova = await startTova({ env: { TOVA_PAGE_SERVER: gallery.address } });
  await tova.page.emulateMedia({ reducedMotion: 'no-preference' });
});
afterAll(() => gallery?.close());

/** The names of the animations that run in these elements. */
const moving = (selector: string) =>
  tova.page.locator(selector).evaluateAll((elements) => {
    const all = elements.flatMap((element) => element.getAnimations({ subtree: true }));
    const running = all.filter(({ playState }) => playState === 'running');
    return [...new Set(running.map((animation) => (animation as CSSAnimation).animationName))];
  });

test('decoration comes to rest, and signs of running work keep moving', async () => {
  await tova.page.locator('.mascot.working').first().waitFor();
  await expect.poll(() => moving('.mascot:not(.working), .hull')).toEqual([]);
  expect(await moving('.mascot.working, .busy-mark, .bone')).toEqual(
    expect.arrayContaining(['chew', 'rock', 'sweep']),
  );

  // A mascot that has rested takes up work with all that belongs to it.
  await tova.page
    .locator('.mascot:not(.working)')
    .first()
    .evaluate((mascot) => mascot.classList.add('working', 'woken'));
  await expect.poll(() => moving('.woken')).toContain('puff');
});
