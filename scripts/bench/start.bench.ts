import { mkdtemp, rm } from 'node:fs/promises';
import { loadavg, tmpdir } from 'node:os';
import { join } from 'node:path';
import { type BenchRow, inMs, measure, percentile } from '../../common/bench.ts';
import { openRawPage } from '../../desktop/windows/benches/raw-page.bench.ts';
import { memoryOf } from './memory.ts';
import { startWithSteps } from './start-with-steps.ts';

/** Each of these runs in the window's page; its value is printed. */
const steps = {
  paintedAt: `performance.timeOrigin + performance.getEntriesByName('first-contentful-paint')[0].startTime`,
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

/** The application as a person starts it, for the first time and again, and the way to a new website's first page. */
export async function benchStart(): Promise<BenchRow[]> {
  const folder = await mkdtemp(join(tmpdir(), 'tova-bench-'));
  try {
    const first = await startOnce(folder, [steps.paintedAt]);
    const again = await startOnce(folder, [steps.paintedAt, steps.fillStore, steps.drawWebsite]);
    const raw = await startBareBrowser(join(folder, 'bare'));
    const later = await compareStarts(folder);
    const [, status, website] = again.values;
    if (status !== 'ready') throw new Error(`The packages of new websites are missing: ${status}`);
    return [
      { name: 'First start to the painted page', value: inMs(first.paintedMs) },
      ...later,
      ...(again.memory === undefined
        ? []
        : [{ name: 'Memory of all processes', value: `${again.memory} MB`, compare: `${raw.memory} MB` }]),
      {
        name: 'A new website, from the request to its drawn page',
        value: inMs(Number(website)),
        limit: '15 s',
      },
    ];
  } finally {
    await rm(folder, { recursive: true, force: true, maxRetries: 10 });
  }
}

/** In pairs, so that whatever else the machine does slows both alike. */
async function compareStarts(folder: string): Promise<BenchRow[]> {
  const pairs: { ours: number; bare: number }[] = [];
  while (pairs.length < 5) {
    const { paintedMs } = await startOnce(folder, [steps.paintedAt]);
    pairs.push({ ours: paintedMs, bare: (await startBareBrowser(join(folder, 'bare'))).ms });
  }
  const median = (of: (pair: (typeof pairs)[number]) => number) => percentile(pairs.map(of), 0.5);
  return [
    {
      name: 'Later start to the painted page',
      value: inMs(median(({ ours }) => ours)),
      compare: inMs(median(({ bare }) => bare)),
      limit: '3 s',
    },
    {
      name: `The same against the bare browser (load ${loadavg()[0]?.toFixed(1)})`,
      value: `${median(({ ours, bare }) => ours / bare).toFixed(2)} times`,
      limit: '2.2 times',
    },
  ];
}

async function startOnce(folder: string, scripts: string[]) {
  let memory: Promise<number | undefined> | undefined;
  const startedAt = Date.now();
  const values = await startWithSteps({
    folder,
    steps: scripts.map((js) => ({ js, wait: 1_000 })),
    onValue(pid) {
      memory ??= memoryOf(pid);
    },
  });
  return { values, paintedMs: Number(values[0]) - startedAt, memory: await memory };
}

/** What a window costs whoever draws it with this browser. */
async function startBareBrowser(profile: string) {
  await (await openRawPage(profile)).close();
  let page: Awaited<ReturnType<typeof openRawPage>> | undefined;
  const ms = await measure(async () => {
    page = await openRawPage(profile);
  });
  const memory = page && (await memoryOf(page.pid));
  await page?.close();
  return { ms, memory };
}
