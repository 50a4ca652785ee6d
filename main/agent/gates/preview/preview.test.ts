import { expect, test, vi } from 'vitest';
import type { InspectPage, InspectReport } from '../../../preview/pages/inspection.ts';
import { readPendingNotes } from '../../context/pending-notes.ts';
import { folderWith, previewThatStarts } from '../../tools/tools.fixture.ts';
import { useSettings } from '../gates.fixture.ts';
import { crawlPreview } from './crawl.ts';
import { runPlaytestGate } from './playtest.ts';

async function site(pages: (path: string) => Partial<InspectReport>, files?: Record<string, string>) {
  const preview = previewThatStarts('ready');
  await preview.start();
  const quiet = { title: '', text: '', consoleErrors: [], failedRequests: [], links: [] };
  const inspector = vi.fn<InspectPage>(async (url) => ({ ...quiet, ...pages(new URL(url).pathname) }));
  return { projectDir: await folderWith(files), template: 'web-next' as const, preview, inspector };
}

test('the crawl follows links up to eight pages and clicks each button once, on the first four', async () => {
  const endless = await site((path) => ({
    links: ['/', '//elsewhere.test/', `${path}a?x`],
    clicked: ['Menu'],
  }));
  expect(await crawlPreview(endless)).toEqual({ pages: 8, output: '', clicks: 1 });
  const { calls } = endless.inspector.mock;
  expect(calls.slice(0, 3).map(([url]) => url)).toEqual(
    ['/', '/a', '/aa'].map((path) => `http://localhost:4300${path}`),
  );
  expect(calls.flatMap(([, options]) => options?.clickThrough?.skip.join() ?? [])).toEqual([
    '',
    'Menu',
    'Menu',
    'Menu',
  ]);

  useSettings({ clickSmoke: false });
  endless.inspector.mockClear();
  await crawlPreview(endless);
  expect(endless.inspector.mock.calls.some(([, options]) => options?.clickThrough)).toBe(false);
});

test('the crawl tells of the server, of pages that complain and of pages that do not open', async () => {
  const broken = await site(
    (path) => {
      if (path === '/cart') throw new Error('refused');
      return { consoleErrors: ['boom', 'boom', '[Fast Refresh] done'], failedRequests: ['500 /api'] };
    },
    { 'src/app/cart/page.tsx': '' },
  );
  broken.preview.buildErrors = () => 'Module not found';
  expect((await crawlPreview(broken)).output).toBe(
    'dev server 报错:\nModule not found\n\n/\n  console: boom\n  request: 500 /api\n\n/cart: 页面打不开(refused)',
  );
});

test('many missing pictures hide no crash', async () => {
  const missing = Array.from({ length: 8 }, (_, at) => `Failed to load resource: /${at}.png`);
  const page = await site(() => ({
    consoleErrors: [...missing, 'Uncaught ReferenceError: order is not defined'],
  }));
  expect((await crawlPreview(page)).output).toMatch(/^\/\n {2}console: Uncaught ReferenceError/);
});

test.each([
  ['passed', [], /^$/, 0],
  ['warn', [], /^$/, 1],
  ['warn', ['404 /a.png'], /^\/\(试玩中\)\n {2}request: 404 \/a.png$/, 0],
  ['failed', [], /^试玩:失败 — why\n开始时:\(读不到/, 0],
] as const)('a playtest that ends %s with %j', async (status, requests, output, notes) => {
  const playtest = { status, detail: 'why', blank: false, shots: [Buffer.from('png')] };
  const game = await site(() => ({ playtest, failedRequests: [...requests] }));
  const onShot = vi.fn();
  expect(await runPlaytestGate({ ...game, onShot })).toMatchObject({
    output: expect.stringMatching(output),
    playtest: status,
  });
  expect(onShot).toHaveBeenCalledOnce();
  expect(await readPendingNotes(game.projectDir)).toHaveLength(notes);
});
