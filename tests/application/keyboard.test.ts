import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, describe, expect, test, vi } from 'vitest';
import { serveGallery } from '../support/stand-ins/serve-gallery.ts';
import { type RunningTova, startTova } from '../support/start-tova.ts';

const focused = (page: Page) =>
  page.evaluate(() => {
    const { activeElement } = document;
    return activeElement?.textContent || activeElement?.getAttribute('aria-label') || activeElement?.tagName;
  });

const press = async (page: Page, ...keys: string[]) => {
  for (const key of keys) await page.keyboard.press(key);
};

let gallery: Awaited<ReturnType<typeof serveGallery>>;
let tova: RunningTova;
beforeAll(async () => {
  gallery = await serveGallery();
  tova = await startTova({ env: { TOVA_PAGE_SERVER: gallery.address } });
});
afterAll(() => gallery?.close());

test('Escape closes the list, then the dialog, and the focus returns to the opener', async () => {
  const { page } = tova;
  const [dialog, list] = [page.getByRole('dialog'), page.getByRole('listbox')];
  await page.getByRole('button', { name: 'Open a dialog' }).focus();
  await press(page, 'Enter');
  await dialog.waitFor();

  await dialog.getByRole('combobox').focus();
  await press(page, 'ArrowDown');
  await list.waitFor();
  await press(page, 'Escape');
  expect([await list.count(), await dialog.count()]).toEqual([0, 1]);

  // However often Tab is pressed, it stays in the dialog.
  for (let times = 0; times < 8; times += 1) {
    await press(page, 'Tab');
    expect(await dialog.evaluate((box) => box.contains(document.activeElement))).toBe(true);
  }
  await press(page, 'Escape');
  expect([await dialog.count(), await focused(page)]).toEqual([0, 'Open a dialog']);
});

test('a menu is walked, left and used with keys alone', async () => {
  const { page } = tova;
  await page.getByRole('button', { name: 'Menu', exact: true }).focus();
  await press(page, 'Enter');
  await expect.poll(() => focused(page)).toBe('Point at something');
  await press(page, 'ArrowUp', 'Enter');
  // Its last entry asks before it acts, and the harmless answer is the one at hand.
  await expect.poll(() => focused(page)).toBe('Cancel');
  await press(page, 'Enter');
  await expect.poll(() => focused(page)).toBe('Menu');
  // Its second entry keeps the menu's own button at work.
  await press(page, 'Enter');
  await expect.poll(() => focused(page)).toBe('Point at something');
  await press(page, 'ArrowDown', 'Enter', 'Enter');
  expect([await focused(page), await page.getByRole('menu').count()]).toEqual(['Menu', 0]);
});

describe('after a restart', () => {
  beforeAll(async () => {
    const { page, computer } = tova;
    await page.getByRole('radio', { name: 'A', exact: true }).focus();
    await press(page, 'ArrowRight');
    await page.getByRole('radio', { name: '●' }).click();
    const kept = () => readFile(join(computer.userData, 'window.json'), 'utf8').catch(() => '');
    await vi.waitUntil(async () => (await kept()).includes('"dark":true'), { timeout: 60_000 });
    await tova.closeWindow();
    tova = await startTova({ computer });
  });

  test('dark theme and large text are there before anything is written', async () => {
    const { page, computer } = tova;
    const browser = (await computer.running()).find(({ command }) => command.includes('--app='));
    expect(browser?.command).toContain('theme=15,17,21');

    await page.addInitScript(() => {
      const looks = () => {
        const { theme, font } = document.documentElement.dataset;
        if (theme === 'dark' && font === 'large') performance.mark('looks') && observer.disconnect();
      };
      const observer = new MutationObserver(looks);
      observer.observe(document, { subtree: true, attributes: true });
    });
    await page.reload();
    await page.locator('#root > *').first().waitFor();
    const times = () =>
      page.evaluate(() =>
        ['looks', 'first-contentful-paint'].map(
          (name) => performance.getEntriesByName(name)[0]?.startTime ?? 0,
        ),
      );
    await expect.poll(async () => (await times())[1]).toBeGreaterThan(0);
    const [looks = 0, paint = 0] = await times();
    expect(looks).toBeGreaterThan(0);
    expect(looks).toBeLessThan(paint);
  });

  test('Tab leads to everything on the sign-in page', async () => {
    const { page } = tova;
    await page.evaluate(() => {
      const reached = new Set<unknown>();
      addEventListener('focusin', ({ target }) => reached.add(target));
      Object.assign(window, { reached });
    });
    for (let times = 0; times < 40; times += 1) await press(page, 'Tab');
    const [found, missed] = await page.evaluate(() => {
      const { reached } = window as unknown as { reached: Set<unknown> };
      const controls = [...document.querySelectorAll<HTMLElement>('a[href], button, input, summary')].filter(
        // Arrow keys lead from one tab to the next.
        (control) =>
          control.matches(':enabled, a, summary') && control.checkVisibility() && control.role !== 'tab',
      );
      const name = (control: HTMLElement) => control.textContent || control.getAttribute('aria-label');
      return [controls.length, controls.filter((control) => !reached.has(control)).map(name)] as const;
    });
    expect(found).toBeGreaterThan(5);
    expect(missed).toEqual([]);
  });

  test('arrow keys change the tab and stay on it', async () => {
    const { page } = tova;
    await page.getByRole('tab', { name: 'Sign in' }).focus();
    await press(page, 'ArrowRight');
    await page.getByRole('button', { name: 'Send code' }).waitFor();
    expect(await focused(page)).toBe('Create account');
  });
});
