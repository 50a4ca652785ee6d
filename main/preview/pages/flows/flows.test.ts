import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import { createPageInspector } from '../inspect-page.ts';
import type { InspectPage } from '../inspection.ts';
import { openBrowser, serveSite } from '../site.fixture.ts';
import { type FlowStep, readFlows } from './flow-file.ts';
import { runAcceptanceFlow } from './run-flow.ts';
import { runAcceptanceFlows } from './run-flows.ts';

let browser: Awaited<ReturnType<typeof openBrowser>>;
let site: Awaited<ReturnType<typeof serveSite>>;
let inspect: InspectPage;
let folder: string;

const list = `<form id=add><input id=item><select id=size><option>S<option>L</select><button>Add</button></form>
  <ul id=list></ul><a id=next href="/next">next</a><p id=gone style="display:none">gone</p>
  <script>add.onsubmit = (event) => { event.preventDefault();
    list.append(Object.assign(document.createElement('li'), { textContent: item.value + size.value })) }</script>`;
const writes: Record<string, string> = {
  fetch: `fetch('/api/message', { method: 'POST' }).catch(() => {})`,
  beacon: `navigator.sendBeacon('/beacon', 'x')`,
  form: `document.body.append(Object.assign(document.createElement('form'),
    { method: 'post', action: '/logs' })); document.forms[0].submit()`,
  socket: `const s = new WebSocket('ws://' + location.host + '/live'); s.onopen = () => s.send('x')`,
  'shared worker': `new SharedWorker('/worker.js')`,
  'other site': `new Image().src = 'http://127.0.0.1:9/pixel'`,
  'other socket': `new WebSocket('ws://example.invalid/')`,
};

beforeAll(async () => {
  browser = await openBrowser();
  inspect = createPageInspector(browser);
  folder = await mkdtemp(join(tmpdir(), 'tova-flows-'));
  site = await serveSite({
    '/': list,
    '/next': '<h1>Next</h1><input id=late>',
    '/noisy': `<p>fine</p><script>console.error('not fine')</script>`,
    '/sliding': `<button id=go onclick="setTimeout(() => { document.body.innerHTML = '<input id=slow>' }, 400)">Go</button>`,
    '/waking': `<button id=go>Go</button><script>__next_f = []; onload = () => setTimeout(() => {
      go.onclick = () => go.append(document.createElement('i'));
      document.documentElement.__reactFiber$1 = {} }, 300)</script>`,
    '/listening': `<p id=heard></p><script>new WebSocket('ws://' + location.host + '/live').onmessage =
      ({ data }) => { heard.textContent = data };
      const hot = new WebSocket('ws://' + location.host + '/_next/webpack-hmr'); hot.onopen = () => hot.send('x')
      </script>`,
    '/worker.js': `fetch('/from-worker', { method: 'POST' }).catch(() => {})`,
    ...Object.fromEntries(
      Object.entries(writes).map(([name, script]) => [
        `/${name.replace(' ', '-')}`,
        `<button onclick="go()">Go</button><script>function go() { ${script} }</script>`,
      ]),
    ),
  });
});
afterAll(async () => {
  await browser.close();
  site.close();
  await rm(folder, { recursive: true, force: true });
});

const flowOf = (path: string, steps: FlowStep[]) => ({ name: path, path, steps });
async function run(path: string, steps: FlowStep[]) {
  return (await inspect(site.origin + path, { flow: flowOf(path, steps), noScreenshot: true })).flow;
}

describe.concurrent('a flow', () => {
  test('fills, clicks, follows links and checks', async ({ expect }) => {
    const result = await run('/', [
      { type: 'fill', selector: '#item', value: 'Tea' },
      { type: 'fill', selector: '#size', value: 'L' },
      { type: 'click', selector: 'form button' },
      { type: 'expectText', selector: '#list', value: 'TeaL' },
      { type: 'expectValue', selector: '#item', value: 'Tea' },
      { type: 'reload' },
      { type: 'expectCount', selector: 'li', count: 0 },
      { type: 'click', selector: '#next' },
      { type: 'fill', selector: '#late', value: 'x' },
      { type: 'expectText', selector: 'body', value: 'Next' },
    ]);
    expect(result).toEqual({ name: '/', status: 'passed', checks: 4 });
  });

  test('waits for the next page that the product draws itself', async ({ expect }) => {
    const result = await run('/sliding', [
      { type: 'click', selector: '#go' },
      { type: 'fill', selector: '#slow', value: 'x' },
      { type: 'expectValue', selector: '#slow', value: 'x' },
    ]);
    expect(result).toMatchObject({ status: 'passed' });
  });

  test('waits until a page that is already drawn hears a click', async ({ expect }) => {
    const result = await run('/waking', [
      { type: 'reload' },
      { type: 'click', selector: '#go' },
      { type: 'expectCount', selector: 'i', count: 1 },
    ]);
    expect(result).toMatchObject({ status: 'passed' });
  });

  test('fails at a step that a user could not take either', async ({ expect }) => {
    const session = await browser.windows.session();
    const page = await browser.windows.openHiddenPage({ session, width: 800, height: 600 });
    const flowPage = { evaluate: page.run, reload: () => page.load(site.origin) };
    await flowPage.reload();
    const failures: [FlowStep, string, string][] = [
      [{ type: 'expectText', selector: '#gone', value: 'gone' }, 'notMet', '第 1 步:页面结果与预期不符。'],
      [{ type: 'fill', selector: '#no', value: '' }, 'noField', '第 1 步:输入控件不存在或不可编辑。'],
      [{ type: 'fill', selector: '#size', value: 'XL' }, 'noField', '第 1 步:输入控件不存在或不可编辑。'],
      [{ type: 'click', selector: '#gone' }, 'noButton', '第 1 步:按钮不存在或不可点击。'],
      [{ type: 'click', selector: '##' }, 'notDone', '第 1 步未能完成,请检查页面或选择器。'],
    ];
    let time = 0;
    const clock = {
      now: () => time,
      sleep: async (ms: number) => {
        time += ms;
      },
    };
    for (const [step, cause, detail] of failures) {
      const result = await runAcceptanceFlow(flowPage, flowOf('/', [step]), () => 0, undefined, clock);
      expect(result).toEqual({ name: '/', status: 'failed', checks: 0, cause, step: 1, detail });
    }
    await session.end();
  });

  test('fails on a page that complains', async ({ expect }) => {
    const result = await run('/noisy', [{ type: 'expectText', selector: 'p', value: 'fine' }]);
    expect(result).toMatchObject({ status: 'failed', detail: '流程执行时发现页面或请求错误。' });
  });

  test('hears what the server says, and lets the development server talk', async ({ expect }) => {
    const result = await run('/listening', [{ type: 'expectText', selector: '#heard', value: 'hi' }]);
    expect(result).toMatchObject({ status: 'passed' });
    expect(site.written).toContain('socket /_next/webpack-hmr');
  });

  test.for(Object.keys(writes))('is blocked, and nothing arrives: %s', async (name, { expect }) => {
    const result = await run(`/${name.replace(' ', '-')}`, [
      { type: 'click', selector: 'button' },
      { type: 'expectCount', selector: 'i', count: 1 },
    ]);
    expect(result?.status).toBe('blocked');
    expect(site.written.filter((line) => line !== 'socket /_next/webpack-hmr')).toEqual([]);
  });
});

const anything = { type: 'expectCount', selector: 'h6', count: 0 };
const flow = (changes = {}) => ({ name: 'one', steps: [anything], ...changes });

test.each<[string, unknown, boolean]>([
  ['without a path', { flows: [flow()] }, true],
  ['text of the whole page', { flows: [flow({ steps: [{ type: 'expectText', value: 'a' }] })] }, true],
  ['no expectation', { flows: [flow(), flow({ steps: [{ type: 'reload' }] })] }, false],
  ['21 steps', { flows: [flow({ steps: Array(21).fill(anything) })] }, false],
  ['six flows', { flows: Array(6).fill(flow()) }, false],
  ['another host', { flows: [flow({ path: '//example.invalid' })] }, false],
  ['an unknown step', { flows: [flow({ steps: [anything, { type: 'hover', selector: 'a' }] })] }, false],
  ['a fraction', { flows: [flow({ steps: [{ ...anything, count: 1.5 }] })] }, false],
  ['too long', { flows: [flow()], note: 'x'.repeat(40_000) }, false],
  ['nothing', null, false],
])('the file of flows: %s', (_, content, isGood) => {
  expect(readFlows(JSON.stringify(content)) !== undefined).toBe(isGood);
});

test("a project's flows run one after another", async () => {
  const runAll = (signal?: AbortSignal) => runAcceptanceFlows(folder, site.origin, inspect, signal);
  expect(await runAll()).toEqual({ status: 'not-configured', flows: [] });

  await mkdir(join(folder, 'tests'));
  const write = (flows: unknown[]) =>
    writeFile(join(folder, 'tests', 'tova-flows.json'), JSON.stringify({ flows }));
  await write([]);
  expect(await runAll()).toMatchObject({ status: 'failed', flows: [{ name: 'tests/tova-flows.json' }] });

  const saves = { name: 'saves', path: '/fetch', steps: [{ type: 'click', selector: 'button' }, anything] };
  await write([flow(), saves]);
  expect(await runAll()).toMatchObject({
    status: 'partial',
    flows: [{ status: 'passed', checks: 1 }, { status: 'blocked' }],
  });
  await write([flow({ path: '/\\example.invalid' })]);
  expect(await runAll()).toMatchObject({ flows: [{ detail: '流程地址必须位于当前预览内。' }] });

  await write([flow({ steps: [{ type: 'expectCount', selector: 'p', count: 9 }] }), flow()]);
  const stop = new AbortController();
  setTimeout(() => stop.abort(), 2000);
  expect(await runAll(stop.signal)).toMatchObject({ status: 'partial', flows: [{ status: 'blocked' }] });
});
