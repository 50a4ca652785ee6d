import { mkdtemp, readFile, rm } from 'node:fs/promises';
import { loadavg, tmpdir } from 'node:os';
import { join } from 'node:path';
import { gzipSync } from 'node:zlib';
import { type BenchRow, inMs, percentile } from '../../common/bench.ts';
import { sleep } from '../../common/waiting/sleep.ts';
import { openRawPage } from '../../desktop/windows/benches/raw-page.bench.ts';
import { conversationOf, storeProducts } from '../../tests/support/products/stored-products.ts';
import { memoryOf } from './measuring/memory.ts';
import { homeWithModelKey } from './measuring/own-model-key.ts';
import { startedBy } from './measuring/process-family.ts';
import { startWithSteps } from './measuring/start-with-steps.ts';

const products = 50;
const restMs = 20_000;

/** Each of these runs in the window's page; its value is printed, up to 200 characters of it. */
const steps = {
  paintedAt: `new Promise((resolve) => {
    new PerformanceObserver((list) => {
      const [painted] = list.getEntriesByName('first-contentful-paint');
      if (painted) resolve(performance.timeOrigin + painted.startTime);
    }).observe({ type: 'paint', buffered: true });
  })`,
  countProducts: `document.querySelectorAll('.rows .project').length`,
  fillStore: `velmora.seedRetry().then(() => velmora.seedState()).then(({ status }) => status)`,
  drawWebsite: `(async () => {
    const start = performance.now();
    const project = await velmora.createProject('Bench', 'web');
    const { url } = await velmora.previewStart(project.id);
    const frame = Object.assign(document.createElement('iframe'), { src: url });
    const painted = new Promise((resolve) => addEventListener('message', ({ source, data }) => {
      if (source === frame.contentWindow && data.type === 'tova:painted') resolve();
    }));
    document.body.append(frame);
    await painted;
    return performance.now() - start;
  })()`,
};

/** The application as a person starts it, for the first time and with many products, and a new website's first page. */
export async function* benchStart(): AsyncGenerator<BenchRow> {
  const folder = await mkdtemp(join(tmpdir(), 'tova-bench-'));
  try {
    const first = await startOnce(folder, [steps.paintedAt]);
    yield { name: 'First start to the painted page', value: inMs(first.paintedMs) };
    await fillWithProducts(folder);
    yield* await compareStarts(folder);
    yield* await compareMemory(folder);
    yield await weighScript();
    const [website] = (await startOnce(folder, [steps.drawWebsite])).values;
    yield {
      name: 'A new website, from the request to its drawn page',
      value: inMs(Number(website)),
      limit: '15 s',
    };
  } finally {
    await rm(folder, { recursive: true, force: true, maxRetries: 10 });
  }
}

async function fillWithProducts(folder: string): Promise<void> {
  const chat = conversationOf(
    Array.from({ length: 40 }, (_, place) => `Message ${place} about the **first page**.`),
  );
  const chats = Array.from({ length: products }, (_, place) => [`product-${place}`, chat]);
  await storeProducts(join(folder, 'projects'), Object.fromEntries(chats));
  const [status, shown] = (await startOnce(folder, [steps.fillStore, steps.countProducts])).values;
  if (status !== 'ready') throw new Error(`The packages of new websites are missing: ${status}`);
  if (shown !== products) throw new Error(`The window shows ${shown} products`);
}

/** In pairs, so that whatever else the machine does slows both alike. */
async function compareStarts(folder: string): Promise<BenchRow[]> {
  const pairs: { ours: number; bare: number }[] = [];
  await (await openBareBrowser(folder)).close();
  while (pairs.length < 5) {
    const { paintedMs } = await startOnce(folder, [steps.paintedAt]);
    const openedAt = performance.now();
    const browser = await openBareBrowser(folder);
    pairs.push({ ours: paintedMs, bare: performance.now() - openedAt });
    await browser.close();
  }
  const median = (of: (pair: (typeof pairs)[number]) => number) => percentile(pairs.map(of), 0.5);
  return [
    {
      // The first picture holds the whole screen with its chat: nothing is painted before, and nothing moves after it.
      name: `Later start to the painted page, with ${products} products`,
      value: inMs(median(({ ours }) => ours)),
      compare: inMs(median(({ bare }) => bare)),
      limit: '3 s',
    },
    {
      name: `The same against the bare browser (load ${loadavg()[0]?.toFixed(1)})`,
      value: `${median(({ ours, bare }) => ours / bare).toFixed(2)} times`,
      limit: '2.5 times',
    },
  ];
}

/** One after the other, since what two browsers share would count half for each. Only Linux tells. */
async function compareMemory(folder: string): Promise<BenchRow[]> {
  if (process.platform !== 'linux') return [];
  const readings: Promise<number>[] = [];
  await startWithSteps({
    folder,
    env: await asReturningUser(folder),
    steps: [{ wait: restMs }, { js: 'true', wait: 2_000 }],
    onValue: (npm) => readings.push(startedBy(npm).then(memoryOf)),
  });
  const [ours = Number.NaN] = await Promise.all(readings);
  const browser = await openBareBrowser(folder);
  await sleep(restMs);
  const bare = await memoryOf(browser.pid);
  await browser.close();
  return [
    { name: 'Memory when idle, with the local cloud', value: `${ours} MB`, compare: `${bare} MB` },
    {
      name: 'The same against the bare browser',
      value: `${(ours / bare).toFixed(2)} times`,
      limit: '1.5 times',
    },
  ];
}

async function weighScript(): Promise<BenchRow> {
  const built = join(import.meta.dirname, '../../dist/renderer');
  const page = await readFile(join(built, 'index.html'), 'utf8');
  let bytes = 0;
  for (const [script] of page.matchAll(/assets\/(?!texts-)[^"]+\.js/g))
    bytes += gzipSync(await readFile(join(built, script))).length;
  const value = `${Math.round(bytes / 1000)} kB`;
  return { name: 'The script loaded at the start, compressed, without texts', value, limit: '300 kB' };
}

async function startOnce(folder: string, scripts: string[]) {
  const env = await asReturningUser(folder);
  const startedAt = Date.now();
  const values = await startWithSteps({ folder, env, steps: scripts.map((js) => ({ js, wait: 1_000 })) });
  return { values, paintedMs: Number(values[0]) - startedAt };
}

const asReturningUser = async (folder: string) => ({
  VELMORA_ONBOARDING: 'skip',
  ...(await homeWithModelKey(folder)),
});

/** What a window costs whoever draws it with this browser. */
const openBareBrowser = (folder: string) => openRawPage(join(folder, 'bare'));
