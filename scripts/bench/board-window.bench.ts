import { type BenchRow, inMs, percentile } from '../../common/bench.ts';
import { enterWorkspace } from '../../tests/support/enter-workspace.ts';
import { storeApp } from '../../tests/support/products/stored-app.ts';
import { withFreshTova } from '../../tests/support/with-fresh-tova.ts';

/** In the page: from the click to the frame after the one that holds the board's rows. */
async function timeToBoard(button: HTMLElement): Promise<number> {
  const began = performance.now();
  button.click();
  while (!document.querySelector('.pubb .focus-row')) await new Promise(requestAnimationFrame);
  await new Promise((painted) => setTimeout(painted));
  return performance.now() - began;
}

/** The board of an app in the real window, on a new page that has it only in local storage, and again later. */
export async function benchBoardWindow(): Promise<BenchRow[]> {
  return withFreshTova(async (page, cloud) => {
    await enterWorkspace(page, cloud);
    await page.evaluate('velmora.seedRetry()'); // a first start fills the store of packages meanwhile
    const open = async () => {
      await page.locator('.chat-head .btn.primary').click();
      const time = await page
        .getByRole('dialog')
        .getByRole('button', { name: /^(Open|Build & release)/ })
        .first()
        .evaluate(timeToBoard);
      await page.locator('.pubb').getByRole('button', { name: 'Refresh' }).waitFor();
      await page.getByRole('button', { name: 'Back to preview' }).click();
      return time;
    };
    await open();
    const [stored, remembered]: [number[], number[]] = [[], []];
    for (let round = 0; round < 5; round++) {
      await page.reload();
      stored.push(await open());
      remembered.push(await open());
    }
    return [
      {
        name: 'Drawing the board from its cache, first time on a page',
        value: inMs(percentile(stored, 0.5)),
        limit: '100 ms',
      },
      { name: 'Drawing it again', value: inMs(percentile(remembered, 0.5)), limit: '100 ms' },
    ];
  }, storeApp);
}
