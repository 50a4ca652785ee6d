import { readFile } from 'node:fs/promises';
import { chromium, type Page } from 'playwright-core';
import { pollUntil } from '../../common/waiting/poll-until.ts';
import { appOrigin } from '../../desktop/windows/app-origin.ts';

/** Only what hangs should meet this limit: on a busy machine all takes its time. */
const patienceMs = 180_000;

/** Where a browser takes test drivers, once it has written that down. */
export async function testPortIn(portFile: string): Promise<string> {
  const port = await pollUntil(
    () =>
      readFile(portFile, 'utf8').then(
        (text) => /^(\d+)\n./.exec(text)?.[1],
        () => undefined,
      ),
    { everyMs: 50, timeoutMs: patienceMs },
  );
  if (!port) throw new Error('The browser opens no port for tests');
  return `http://127.0.0.1:${port}`;
}

export async function attachToWindow(portFile: string): Promise<Page> {
  const browser = await chromium.connectOverCDP(await testPortIn(portFile));
  const [context] = browser.contexts();
  const page = context?.pages()[0] ?? (await context?.waitForEvent('page'));
  if (!page) throw new Error('The browser has no window');
  page.setDefaultTimeout(patienceMs);
  // The window is there before the interface has been built.
  await page.waitForURL(`${appOrigin}/`);
  await page.locator('#root > *').first().waitFor();
  return page;
}
