import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { chromium } from 'playwright-core';
import { expect } from 'vitest';
import type { Computer } from '../machine/computer.ts';
import { findProcesses } from '../machine/processes.ts';

export const consoleProfileOf = ({ userData }: Computer) => join(userData, 'local-cloud', 'play-chrome');

/** Waits for the plain browser that opens for signing in, and clicks there as a person does. It stays open. */
export async function signInToConsole(profileFolder: string): Promise<void> {
  const attach = async () => {
    const running = await findProcesses(profileFolder);
    if (!running.some(({ command }) => command.includes('ServiceLogin')))
      throw new Error('Nobody is asked to sign in');
    const [port] = (await readFile(join(profileFolder, 'DevToolsActivePort'), 'utf8')).split('\n');
    const browser = await chromium.connectOverCDP(`http://127.0.0.1:${port}`);
    try {
      const [page] = browser.contexts().flatMap((context) => context.pages());
      await page?.getByText('Stand-in store').waitFor();
      await page?.getByRole('button', { name: 'Sign in' }).click();
      await page?.getByText('You are signed in').waitFor();
      return page !== undefined;
    } finally {
      await browser.close();
    }
  };
  await expect.poll(attach, { interval: 250 }).toBe(true);
}
