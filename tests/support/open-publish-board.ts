import type { Page } from 'playwright-core';

/** The publish board of the selected app, on the way that a person takes to it. */
export async function openPublishBoard(page: Page): Promise<void> {
  await page.locator('.chat-head .btn.primary').click();
  await page
    .getByRole('dialog')
    .getByRole('button', { name: /iPhone$/ })
    .click();
}
