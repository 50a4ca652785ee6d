import type { Page } from 'playwright-core';
import { type BenchRow, inMs, percentile } from '../../common/bench.ts';
import type { controlCloud } from '../../dev/cloud/control/client.ts';
import { enterWorkspace } from '../../tests/support/enter-workspace.ts';
import { conversationOf, storeProducts } from '../../tests/support/products/stored-products.ts';
import { withFreshTova } from '../../tests/support/with-fresh-tova.ts';

type Cloud = ReturnType<typeof controlCloud>;

const reply =
  '**The page is ready.** People choose a class and leave a `name`.\n\n- Every class shows its seats\n- A full one offers its [waitlist](https://example.com)\n\n';
const longChat = conversationOf(
  Array.from({ length: 10_000 }, (_, place) => (place % 2 ? reply : 'Add a page')),
);
const piecesPerSecond = 200;
const switches = 200;

/** The chat in the real window, with 10,000 messages in each of two products. */
export async function benchChat(): Promise<BenchRow[]> {
  return withFreshTova(
    async (page, cloud) => {
      await enterWorkspace(page, cloud);
      await page.evaluate('velmora.seedRetry()'); // a first start fills the store of packages meanwhile
      await page.locator('.md strong').first().waitFor();
      return [...(await benchSwitches(page)), await benchStreaming(page, cloud)];
    },
    (projectsRoot) => storeProducts(projectsRoot, { One: longChat, Two: longChat }),
  );
}

async function benchStreaming(page: Page, cloud: Cloud): Promise<BenchRow> {
  const pieces = reply.repeat(100).match(/.{1,8}/gs) ?? [];
  const text = [...pieces, 'The end.', { hold: 'measured' }];
  await cloud.model({ when: { kind: 'system' }, answers: [{ text, pieceMs: 1000 / piecesPerSecond }] });
  await page.locator('.composer textarea').fill('Tell me everything');
  await page.keyboard.press('Enter');
  await page.locator('.streamed').waitFor();
  await page.locator('.messages').hover();

  // The browser reports only tasks of more than 50 ms.
  const longTasks = await page.evaluateHandle(() => {
    const durations: number[] = [];
    const note = (list: PerformanceObserverEntryList) =>
      durations.push(...list.getEntries().map((one) => one.duration));
    new PerformanceObserver(note).observe({ type: 'longtask' });
    return durations;
  });
  const hasEnded = () =>
    page.evaluate(() => document.querySelector('.streamed')?.textContent.includes('The end.') ?? true);
  for (let round = 0; !(await hasEnded()); round++) {
    await page.keyboard.type('and more ', { delay: 20 });
    await page.mouse.wheel(0, round % 4 < 2 ? -600 : 6000);
  }
  const durations = await longTasks.jsonValue();
  await cloud.release('measured');
  return {
    name: 'Tasks over 50 ms while a reply streams, with typing and scrolling',
    value: durations.length ? `${durations.length}, up to ${inMs(Math.max(...durations))}` : '0',
    limit: '0',
  };
}

async function benchSwitches(page: Page): Promise<BenchRow[]> {
  const protocol = await page.context().newCDPSession(page);
  const heapAfter = async (count: number) => {
    const times = await page.evaluate(switchProducts, count);
    await protocol.send('HeapProfiler.collectGarbage');
    return { times, megabytes: (await protocol.send('Runtime.getHeapUsage')).usedSize / 2 ** 20 };
  };
  const warm = await heapAfter(40);
  const { times, megabytes } = await heapAfter(switches);
  return [
    { name: 'A switch of product to its drawn chat', value: inMs(percentile(times, 0.5)), limit: '100 ms' },
    {
      name: `Growth of the page's memory over ${switches} switches`,
      value: `${(megabytes - warm.megabytes).toFixed(1)} MB`,
      limit: '2 MB',
    },
  ];
}

/** Runs in the page. Answers the time from each click to the frame that holds the other product's messages. */
async function switchProducts(count: number): Promise<number[]> {
  const times: number[] = [];
  while (times.length < count) {
    const before = document.querySelector('[data-mid]');
    const start = performance.now();
    document.querySelector<HTMLElement>('.project:not(.active)')?.click();
    do await new Promise(requestAnimationFrame);
    while ((document.querySelector('[data-mid]') ?? before) === before);
    await new Promise((painted) => setTimeout(painted));
    times.push(performance.now() - start);
  }
  return times;
}
