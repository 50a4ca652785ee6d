import { readFile } from 'node:fs/promises';
import { chromium, type Page } from 'playwright-core';
import { pollUntil } from '../../common/waiting/poll-until.ts';
import { APP_ORIGIN } from '../../desktop/windows/app-origin.ts';

export async function attachToWindow(portFile: string, timeoutMs = 30_000): Promise<Page> {
  const port = await pollUntil(
    () =>
      readFile(portFile, 'utf8').then(
        (text) => /^(\d+)\n./.exec(text)?.[1],
        () => undefined,
      ),
    { everyMs: 50, timeoutMs },
  );
  if (!port) throw new Error('The browser opens no port for tests');
  const browser = await chromium.connectOverCDP(`http://127.0.0.1:${port}`);
  const [context] = browser.contexts();
  const page = context?.pages()[0] ?? (await context?.waitForEvent('page'));
  if (!page) throw new Error('The browser has no window');
  page.setDefaultTimeout(15_000);
  // The window is there before the interface has been built.
  await page.waitForURL(`${APP_ORIGIN}/`, { timeout: 60_000 });
  await page.locator('#root > *').first().waitFor();
  return page;
}
