import { mkdir, readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Frame, Page } from 'playwright-core';
import { expect, test } from 'vitest';
import type { VelmoraBridge } from '../../shared/bridge/index.ts';
import type { ProjectRecord } from '../../shared/records/project.ts';
import { enterWorkspace } from '../support/enter-workspace.ts';
import { withWebsitePackages } from '../support/products/website-packages.ts';
import { type RunningTova, startTova } from '../support/start-tova.ts';

/** In the window's page. */
declare const velmora: VelmoraBridge;

let tova: RunningTova;
let page: Page;
let shop: ProjectRecord;
let game: ProjectRecord;

withWebsitePackages(async () => {
  tova = await startTova();
  page = tova.page;
  await page.setViewportSize({ width: 1440, height: 900 });
  game = await page.evaluate(() => velmora.createProject('Runner', 'game', undefined, ['en']));
  shop = await page.evaluate(() => velmora.createProject('Bakery', 'web', undefined, ['en']));
  await mkdir(join(shop.dir, 'src/app/bread'));
  await writeFile(
    join(shop.dir, 'src/app/bread/page.tsx'),
    'export default function Page() { return <h1>Rye</h1>; }\n',
  );
  await enterWorkspace(page, tova.cloud);
});

const banner = () => page.locator('.preview-err-banner');
const address = () => page.getByRole('textbox', { name: 'Page address' });
const select = ({ name }: ProjectRecord) => page.locator('.project', { hasText: name }).click();
const sentToModel = async () => JSON.stringify((await tova.cloud.requests()).map(({ body }) => body));

async function shownFrame(): Promise<Frame> {
  const shown = page.locator('iframe[data-preview]');
  await shown.waitFor();
  await page.locator('.frame-loading').waitFor({ state: 'detached' });
  const frame = await (await shown.elementHandle())?.contentFrame();
  if (!frame) throw new Error('The pane shows no page');
  return frame;
}

async function start(project: ProjectRecord): Promise<Frame> {
  await select(project);
  await page.locator('.preview-subrow', { hasText: 'Not started yet' }).waitFor();
  await page.getByRole('button', { name: 'Start preview' }).click();
  return shownFrame();
}

async function choose(item: string): Promise<void> {
  await page.locator('.preview-head').getByRole('button', { name: 'More' }).click();
  await page.getByRole('menuitem', { name: item }).click();
}

/** Messages keep their order, so all that was posted before has been heard when the address shows the mark. */
async function post(frame: Frame, mark: string, ...messages: unknown[]): Promise<void> {
  const send = (all: unknown[]) =>
    frame.evaluate((list) => {
      for (const message of list) parent.postMessage(message, '*');
    }, all);
  await send(messages);
  // A page that is still starting tells its real path once more.
  const shownAfterMark = () => send([{ type: 'tova:nav', path: mark }]).then(() => address().inputValue());
  await expect.poll(shownAfterMark).toBe(mark);
}

test('a page that is written while the first stylesheet is made has its looks', async () => {
  const home = JSON.stringify(join(shop.dir, 'src/app/page.tsx'));
  await writeFile(
    join(shop.dir, 'postcss.config.mjs'),
    `import { readFileSync, writeFileSync } from 'node:fs';
    import { setTimeout } from 'node:timers/promises';
    let isWritten = false;
    async function write(_, { result }) {
      if (isWritten || result.messages.length === 0) return;
      isWritten = true;
      // In one piece the class would be found in this file.
      writeFileSync(${home}, readFileSync(${home}, 'utf8').replace('text-4xl', 'text-4xl pl-' + '[37px]'));
      // Busy computers take so long for the rest.
      await setTimeout(500);
    }
    export default { plugins: ['@tailwindcss/postcss', { postcssPlugin: 'agent', OnceExit: write }] };`,
  );
  const frame = await start(shop);
  // Next.js tells a page of new looks only once its scripts run, which they may not yet.
  const indent = async () => {
    await frame.goto(frame.url());
    return frame.locator('h1').evaluate((heading) => getComputedStyle(heading).paddingLeft);
  };
  await expect.poll(indent, { interval: 1000 }).toBe('37px');
});

test('the address bar leads through the pages of a website', async () => {
  await select(shop);
  const frame = await shownFrame();
  await page.getByRole('button', { name: 'All pages and documents' }).click();
  await page.getByRole('menuitemradio', { name: '/bread' }).click();
  await frame.getByText('Rye').waitFor();
  await address().fill('  ');
  await address().press('Enter');
  await frame.getByRole('heading', { name: 'Bakery' }).waitFor();
  await expect.poll(() => address().inputValue()).toBe('/');
});

test('the splitter follows the pointer over the page, and its width outlives the window', async () => {
  const splitter = page.getByRole('separator', { name: 'Drag to resize' });
  const { x = 0 } = (await splitter.boundingBox()) ?? {};
  await page.mouse.move(x + 3, 400);
  await page.mouse.down();
  await page.mouse.move(x + 303, 400, { steps: 3 });
  await page.mouse.up();
  await splitter.press('ArrowLeft');
  await page.reload();
  const width = async () => (await page.locator('section.preview').boundingBox())?.width;
  await expect.poll(width).toBe(760 - 300 + 24);
  await splitter.dblclick();
  await expect.poll(width).toBe(760);
});

test("a script in a website's page reaches neither the tools nor the files behind it", async () => {
  await select(shop);
  const frame = await shownFrame();
  const paths = ['/', '/__nextjs_attach-nodejs-inspector', '/__nextjs_source-map', '/.velmora/chat.json'];
  const ask = (asked: string[]) =>
    Promise.all(asked.map(async (path) => (await fetch(path, { method: 'POST' })).status));
  expect(await frame.evaluate(ask, paths)).toEqual([200, 403, 403, 403]);
});

test('forged messages run nothing and open nothing', async () => {
  await select(shop);
  const frame = await shownFrame();
  const error = { source: 'tova-preview', message: 'forged' };
  await page.evaluate((message) => postMessage(message, '*'), error);
  // A frame inside the page has the page's origin, but is not the preview.
  await frame.evaluate((message) => {
    const inner = document.body.appendChild(document.createElement('iframe'));
    const script = inner.contentDocument?.createElement('script');
    if (!script) throw new Error('The inner frame has no document');
    script.text = `top.postMessage(${JSON.stringify(message)}, '*')`;
    inner.contentDocument?.body.append(script);
  }, error);
  await post(
    frame,
    'javascript:alert(1)',
    null,
    { ...error, message: {} },
    { type: 'tova:picked', tag: 'a', text: 'unasked' },
  );
  expect(await page.locator('.preview-err-banner, .picked').count()).toBe(0);

  const hostile = '<img src=x onerror="document.title=1">';
  await post(frame, '@elsewhere.example/', { ...error, message: hostile });
  expect(await banner().innerText()).toContain(hostile);
  await address().press('Enter');
  const src = await page.locator('iframe[data-preview]').getAttribute('src');
  expect(new URL(src ?? '').hostname).toBe(`${shop.id}.tova.localhost`);
  expect(await tova.computer.openedAddresses()).toEqual([]);
});

test("a page's errors stay with its product, and a game is tuned while it runs", async () => {
  await banner().waitFor();
  const frame = await start(game);
  expect(await banner().count()).toBe(0);

  const colouredPixels = () =>
    frame.locator('canvas').evaluate((canvas: HTMLCanvasElement) => {
      const { data = [] } = canvas.getContext('2d')?.getImageData(0, 0, canvas.width, canvas.height) ?? {};
      let count = 0;
      for (let at = 0; at < data.length; at += 4) if ((data[at] ?? 0) - (data[at + 2] ?? 0) > 100) count++;
      return count;
    });
  await page.getByRole('button', { name: 'Adjust the game' }).click();
  const size = page.getByRole('slider', { name: 'Size' });
  await expect.poll(colouredPixels).toBeGreaterThan(0);
  const before = await colouredPixels();
  await size.fill('2');
  await expect.poll(colouredPixels).toBeGreaterThan(before * 3);
  await page.getByRole('button', { name: 'Reset' }).click();
  await expect.poll(colouredPixels).toBeLessThan(before * 2);

  await size.fill('1.5');
  await page.getByRole('button', { name: 'Save', exact: true }).click();
  await page.getByText('Saved to the game').waitFor();
  expect(await readFile(join(game.dir, 'src/game/tune.ts'), 'utf8')).toMatch(/size: \{.* value: 1\.5 \}/);
});

test('what is pointed at, and what went wrong in the page, reach the model', async () => {
  await select(shop);
  await page.getByRole('radio', { name: 'PC' }).click();
  const frame = await shownFrame();
  await choose('Point at what to change');
  await frame.locator('[data-tova-picker]').waitFor({ state: 'attached' });
  const [x = 0, y = 0] = await frame.locator('h1').evaluate((heading) => {
    const { left, top } = heading.getBoundingClientRect();
    return [(left + 20) / innerWidth, (top + 20) / innerHeight];
  });
  const box = await page.locator('iframe[data-preview]').boundingBox();
  if (!box) throw new Error('The frame is not drawn');
  await page.mouse.click(box.x + x * box.width, box.y + y * box.height);
  await page.locator('.picked', { hasText: 'Bakery' }).waitFor();
  await page.keyboard.type('Larger, please');
  await page.keyboard.press('Enter');
  await expect.poll(sentToModel).toMatch(/h1\.text-4xl/);
  await page.locator('.preview-subrow', { hasText: 'Updated' }).waitFor();

  await (await shownFrame()).evaluate(() => void Promise.reject(new Error('No oven')));
  await banner().getByRole('button', { name: 'Let Tova fix it' }).click();
  await expect.poll(sentToModel).toContain('- [/] unhandledrejection: No oven');
  expect(await banner().count()).toBe(0);
});

test('what is stored in a product is there again after other products have run, and none of them meets it', async () => {
  const restart = async (project: ProjectRecord) => {
    await select(project);
    await page.evaluate((id) => velmora.previewStart(id), project.id);
    return shownFrame();
  };
  const stopAll = () =>
    page.evaluate((ids) => Promise.all(ids.map((id) => velmora.previewStop(id))), [shop.id, game.id]);
  const stored = (frame: Frame) =>
    frame.evaluate(() => [localStorage.entry, document.cookie.length > 17_000]);

  const before = await restart(shop);
  const home = new URL(before.url()).origin;
  await before.evaluate(() => {
    localStorage.entry = 'Lunch 42';
    // More than a server takes unless it is told to.
    return Promise.all([1, 2, 3, 4, 5].map((n) => cookieStore.set(`session${n}`, 'x'.repeat(3500))));
  });
  await stopAll();
  expect(await stored(await restart(game))).toEqual([undefined, false]);
  // The preview of another application may have its port for a while.
  let after = before;
  await expect
    .poll(async () => {
      await stopAll();
      after = await restart(shop);
      return new URL(after.url()).origin;
    })
    .toBe(home);
  expect(await after.locator('h1').innerText()).toBe('Bakery');
  expect(await stored(after)).toEqual(['Lunch 42', true]);
});
