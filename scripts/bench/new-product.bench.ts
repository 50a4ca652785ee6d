import { type BenchRow, inMs, measure } from '../../common/bench.ts';
import { bridgeOf } from '../../tests/support/agent.ts';
import { enterWorkspace } from '../../tests/support/enter-workspace.ts';
import { withFreshTova } from '../../tests/support/with-fresh-tova.ts';

/** A first product from the start page, once the packages are in the store. */
export function benchNewProduct(): Promise<BenchRow[]> {
  return withFreshTova(async (page, cloud) => {
    page.setDefaultTimeout(120_000);
    await enterWorkspace(page, cloud);
    await bridgeOf(page).seedRetry(); // answers when the store is filled
    await page.locator('.idea textarea').fill('Choir page: when we rehearse and what we sing next');
    const drawn = page.evaluate(
      () =>
        new Promise<void>((resolve) =>
          addEventListener('message', ({ data }) => data?.type === 'tova:painted' && resolve()),
        ),
    );
    const toChat = await measure(async () => {
      await page.locator('.idea .primary').click();
      await page.locator('.msg.user').waitFor();
    });
    const toWebsite =
      toChat + (await measure(() => Promise.all([drawn, page.locator('iframe[data-preview]').waitFor()])));
    return [
      { name: 'Click on Start to the new product’s chat', value: inMs(toChat) },
      { name: 'Click on Start to the drawn website', value: inMs(toWebsite), limit: '6 s' },
    ];
  });
}
