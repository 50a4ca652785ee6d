import { join } from 'node:path';
import { type BenchRow, inMs, measure, percentile } from '../../../common/bench.ts';
import type { Windows } from '../../windows.ts';
import { createWindows } from '../create-windows.ts';
import { temporaryFolder } from '../testing.ts';
import { openRawPage } from './raw-page.bench.ts';

const mib = 1024 * 1024;
const calls = 1_000;
const largeSize = 50 * mib;

/** Runs in a page; answers how long each call took. */
async function timesOf(call: (value: unknown) => Promise<unknown>, value: unknown, times: number) {
  const all: number[] = [];
  for (let n = 0; n < times; n++) {
    const start = performance.now();
    await call(value);
    all.push(performance.now() - start);
  }
  return all;
}
const timing = (call: string, value: string, times: number) => `(${timesOf})(${call}, ${value}, ${times})`;

/** How fast the window's page and the main process reach each other, beside the bare protocol. */
export async function benchWindows(): Promise<BenchRow[]> {
  const folder = await temporaryFolder();
  const windows = createWindows({ profiles: join(folder.path, 'window'), languages: ['en'] });
  const raw = await openRawPage(join(folder.path, 'raw'));
  raw.prepare(largeSize);
  try {
    const page = await openPage(windows);
    /** The bare protocol is slow with large values, so that one look at it must do. */
    const compare = async (call: string, value: string, times: number, rawTimes = times) => {
      const ours = await page.run<number[]>(timing(`velmora.${call}`, value, times));
      return { ours, theirs: await raw.run<number[]>(timing(call, value, rawTimes)) };
    };
    const row = async (name: string, call: string, value: string, limit?: string): Promise<BenchRow> => {
      const { ours, theirs } = await compare(call, value, 5, 1);
      return { name, value: inMs(percentile(ours, 0.5)), compare: inMs(percentile(theirs, 0.5)), limit };
    };
    await compare('echo', '1', calls);
    const { ours, theirs } = await compare('echo', '1', calls);
    const part = (name: string, share: number, limit?: string): BenchRow => {
      return { name, value: inMs(percentile(ours, share)), compare: inMs(percentile(theirs, share)), limit };
    };
    return [
      part('A call from the page, median', 0.5, '1 ms'),
      part('A call from the page, 95th percentile', 0.95),
      await row('1 MB of text there and back', 'echo', `'x'.repeat(1e6)`),
      await row('50 MiB of bytes to the page', 'give', String(largeSize), '500 ms'),
      await row('50 MiB of bytes from the page', 'take', `new Uint8Array(${largeSize}).fill(7)`, '500 ms'),
      await benchHiddenPage(windows, raw.openAnother),
    ];
  } finally {
    await Promise.all([windows.closeAll(), raw.close()]);
    await folder.remove();
  }
}

async function openPage(windows: Windows) {
  const large = new Uint8Array(largeSize).fill(7);
  const window = await windows.openAppWindow({
    title: 'Bench',
    size: () => ({ width: 1000, height: 700, smallest: { width: 600, height: 400 } }),
    background: '#ffffff',
    bridge: { requests: ['echo', 'take', 'give'], events: {}, fixed: {} },
    answer: async (member, [value]) => (member === 'echo' ? value : member === 'give' ? large : undefined),
    serve: async () => ({
      headers: { 'content-type': 'text/html' },
      body: '<!doctype html><title>Bench</title>',
    }),
    hosts: [],
    menu: [],
    contextMenu: () => [],
    openOutside: () => {},
  });
  await window.load();
  return window;
}

async function benchHiddenPage(windows: Windows, openRaw: () => Promise<void>): Promise<BenchRow> {
  const session = await windows.session();
  const open = async () => {
    const page = await windows.openHiddenPage({ session, width: 1280, height: 800 });
    await page.setHtml('<!doctype html><h1>Hello</h1>');
    await page.close();
  };
  // The first one starts its browser.
  await open();
  const medianOf = async (work: () => Promise<void>) => {
    const times: number[] = [];
    for (let n = 0; n < 10; n++) times.push(await measure(work));
    return inMs(percentile(times, 0.5));
  };
  return { name: 'Opening a hidden page', value: await medianOf(open), compare: await medianOf(openRaw) };
}
