import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { type Browser, chromium, type Frame, type Page } from 'playwright-core';
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { findBrowser } from '../../desktop/browser/find.ts';
import type { PreviewPageMessage } from '../../shared/records/preview-page-message.ts';
import { previewPageScript } from './page-script.ts';

const pane = `<body style="margin:0"><script>
  window.heard = [];
  addEventListener('message', ({ data }) => heard.push(data));
</script><iframe src="/preview?a=1#top" style="border:0;width:600px;height:400px"></iframe>`;
const shown = `<body style="margin:0;background:rgb(1, 2, 3)">
  <div style="background:rgba(9, 9, 9, 0);height:20px"></div>
  <section id="shop"><h2>Our   shop</h2><div class="css-1x r-2 card wide open">
    <button class="r-9" style="width:100px;height:40px" onpointerdown="pressed = true" onclick="pressed = true">Buy 🛒</button>
  </div></section>
  <nextjs-portal></nextjs-portal>
  <script>
    pressed = false;
    document.querySelector('nextjs-portal').attachShadow({ mode: 'open' }).innerHTML = '<i id="devtools-indicator">N</i>';
  </script>`;

let server: Server;
let browser: Browser;
let page: Page;
let frame: Frame;
beforeAll(async () => {
  server = createServer((request, response) => {
    if (request.url === '/gone') return void response.writeHead(404).end('Cannot GET /gone');
    if (request.url === '/moved') return void response.writeHead(302, { location: '/gone' }).end();
    if (request.url === '/empty') return void response.end();
    if (request.url === '/refused') return void response.writeHead(431).end();
    response.setHeader('content-type', 'text/html; charset=utf-8');
    response.end(request.url === '/' ? pane : shown);
  }).listen(0);
  browser = await chromium.launch({ executablePath: findBrowser(), args: ['--no-sandbox'] });
});
afterAll(async () => {
  await browser?.close();
  server.close();
});
beforeEach(async () => {
  page = await browser.newPage();
  await page.goto(`http://localhost:${(server.address() as AddressInfo).port}/`);
  frame = page.frames()[1] as Frame;
  // The window runs it at each load and may do so twice.
  await frame.evaluate(previewPageScript);
  await frame.evaluate(previewPageScript);
});

const heard = () => page.evaluate(() => (window as unknown as { heard: PreviewPageMessage[] }).heard);
const hears = (message: PreviewPageMessage) => expect.poll(heard).toContainEqual(message);
const pick = (on: boolean) =>
  page.evaluate((on) => frames[0]?.postMessage({ type: 'tova:pick', on }, '*'), on);

test('the pane hears once of the path, the colour and the first drawing, and then of changes', async () => {
  await hears({ type: 'tova:painted' });
  expect(await heard()).toEqual([
    { type: 'tova:opened', age: expect.any(Number) },
    { type: 'tova:nav', path: '/preview?a=1#top' },
    { type: 'tova:top-color', color: 'rgb(1, 2, 3)' },
    { type: 'tova:painted' },
  ]);
  await frame.evaluate(() => {
    history.pushState(null, '', '/next');
    document.body.style.background = 'transparent';
  });
  await hears({ type: 'tova:nav', path: '/next' });
  await hears({ type: 'tova:top-color', color: '' });
  expect(await frame.locator('#devtools-indicator').isVisible()).toBe(false);
});

test('the pane hears why a page will never draw anything, and nothing of a missing one that has words', async () => {
  for (const path of ['/gone', '/refused']) {
    await frame.goto(new URL(path, page.url()).href);
    await frame.evaluate(previewPageScript);
  }
  await hears({ type: 'tova:refused', status: 431 });
  expect(await heard()).not.toContainEqual({ type: 'tova:no-front-page' });
});

test.each(['/gone', '/moved', '/empty'])(
  'the pane hears of a frame that opens without a page at %s',
  async (path) => {
    await page.locator('iframe').evaluate((old, src) => {
      old.replaceWith(Object.assign(document.createElement('iframe'), { src }));
    }, path);
    await expect.poll(() => page.frames()[1]?.url()).toContain('http');
    frame = page.frames()[1] as Frame;
    await frame.waitForLoadState();
    await frame.evaluate(previewPageScript);
    await hears({ type: 'tova:no-front-page' });
  },
);

test('a page as narrow as a phone shows no scroll bar', async () => {
  const scrollBar = () => frame.evaluate(() => getComputedStyle(document.documentElement).scrollbarWidth);
  expect(await scrollBar()).toBe('auto');
  await page.locator('iframe').evaluate((pane) => {
    pane.style.width = '390px';
  });
  await expect.poll(scrollBar).toBe('none');
});

test('a picked element is described and never feels the click', async () => {
  await pick(true);
  await expect.poll(() => frame.evaluate(() => document.documentElement.style.cursor)).toBe('crosshair');
  await frame.locator('button').hover();
  expect(await frame.locator('[data-tova-picker]').boundingBox()).toEqual(
    await frame.locator('button').boundingBox(),
  );
  await frame.locator('button').click();
  await expect.poll(heard).toContainEqual(
    expect.objectContaining({
      type: 'tova:picked',
      tag: 'button',
      text: 'Buy 🛒',
      path: 'section#shop > div.card.wide > button',
      heading: 'Our shop',
      page: '/preview',
      rect: expect.objectContaining({ w: 100, h: 40 }),
      vw: 600,
      vh: 400,
    }),
  );
  expect(await frame.evaluate('pressed')).toBe(false);
  await frame.locator('button').click();
  expect(await frame.evaluate('pressed')).toBe(true);
});

test('Escape ends the picking', async () => {
  await pick(true);
  await expect.poll(() => frame.evaluate(() => document.documentElement.style.cursor)).toBe('crosshair');
  await frame.locator('button').focus();
  await page.keyboard.press('Escape');
  await hears({ type: 'tova:pick-cancel' });
  expect(await frame.evaluate(() => document.documentElement.style.cursor)).toBe('');
});
