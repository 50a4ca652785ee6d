import { once } from 'node:events';
import { Worker } from 'node:worker_threads';
import { expect, test } from 'vitest';

test('several threads that rest at the same time all give back what they no longer need', async () => {
  const thread = `
    import { parentPort } from 'node:worker_threads';
    import { collectAfterWork } from ${JSON.stringify(new URL('collect-after-work.ts', import.meta.url).href)};
    const unneeded = new WeakRef({});
    const look = setInterval(() => {
      if (unneeded.deref()) return;
      clearInterval(look);
      parentPort.postMessage('given back');
    }, 10);
    collectAfterWork(0)();`;
  const address = new URL(`data:text/javascript,${encodeURIComponent(thread)}`);
  const threads = Array.from({ length: 4 }, () => new Worker(address));
  const told = await Promise.all(threads.map((worker) => once(worker, 'message')));
  expect(told).toEqual(threads.map(() => ['given back']));
});
