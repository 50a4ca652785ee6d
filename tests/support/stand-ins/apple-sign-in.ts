import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { chromium } from 'playwright-core';
import { expect } from 'vitest';
import { appleOrigins } from '../../../dev/stores/apple/addresses.ts';
import type { Computer } from '../machine/computer.ts';

/** Waits for the application's window that asks for a sign-in at Apple, and clicks there as a person does. */
export async function signInAtApple({ userData }: Computer, site: 'asc' | 'apple-developer' = 'asc') {
  const profile = join(userData, 'browser', 'sites', `stand-in-persist_${site}`);
  const signIn = async () => {
    const [port] = (await readFile(join(profile, 'DevToolsActivePort'), 'utf8')).split('\n');
    // Without its defaults, so that the application's downloads stay its own.
    const browser = await chromium.connectOverCDP(`http://127.0.0.1:${port}`, { noDefaults: true });
    try {
      const pages = browser.contexts().flatMap((context) => context.pages());
      const page = pages.find((one) => one.url().startsWith(appleOrigins.appleSignIn));
      await page?.getByRole('button').click();
      return page !== undefined;
    } finally {
      await browser.close();
    }
  };
  await expect.poll(signIn, { interval: 250 }).toBe(true);
}
