import { chromium } from 'playwright-core';
import { expect } from 'vitest';
import { findBrowser } from '../../desktop/browser/find.ts';
import type { RunningTova } from './start-tova.ts';

/** Signs in as a person does: one click in the window, one in the browser that it opens. */
export async function signInWithOneClick({ page, computer }: RunningTova): Promise<void> {
  await page.getByRole('button', { name: 'Continue with Google' }).click();
  await expect.poll(() => computer.openedAddresses()).toHaveLength(1);
  const [address = ''] = await computer.openedAddresses();
  const browser = await chromium.launch({ executablePath: findBrowser() });
  try {
    const signInPage = await browser.newPage();
    await signInPage.goto(address);
    await signInPage.getByRole('button', { name: 'Continue as' }).click();
    await page.getByRole('button', { name: 'Account menu' }).waitFor();
  } finally {
    await browser.close();
  }
}
