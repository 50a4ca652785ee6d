import { afterAll, beforeAll, expect, test } from 'vitest';
import { startBrowser } from '../../../browser/start.ts';
import type { RunningBrowser } from '../../../browser-link.ts';
import { appOrigin } from '../../app-origin.ts';
import { runOnEmptyPage } from '../../pages/empty-page.ts';
import { temporaryFolder } from '../../testing.ts';
import { moveIn, mustMoveIn } from './move-in.ts';

let folder: Awaited<ReturnType<typeof temporaryFolder>>;
let browser: RunningBrowser;
beforeAll(async () => {
  folder = await temporaryFolder();
  browser = await startBrowser({ profileFolder: folder.path, windowless: true });
});
afterAll(async () => {
  await browser?.close();
  await folder?.remove();
});

test('what was stored at the earlier address comes along once, and what changes then stays', async () => {
  const at = (origin: string, script: string) => runOnEmptyPage(browser, `${origin}/`, script);
  await at('http://localhost:1', `localStorage.draft = 'unsent'; localStorage.width = '760'`);
  expect(mustMoveIn(folder.path)).toBe(true);
  await moveIn(browser, folder.path);
  expect(await at(appOrigin, 'localStorage.draft')).toBe('unsent');
  expect(mustMoveIn(folder.path)).toBe(true);

  // As the next start does, which also comes after one that was cut off.
  await at(appOrigin, `localStorage.draft = 'newer'; delete localStorage.width`);
  await moveIn(browser, folder.path);
  expect(await at(appOrigin, '[localStorage.draft, localStorage.width ?? null]')).toEqual(['newer', null]);
  expect(await at('http://localhost:1', 'localStorage.length')).toBe(0);
  expect(mustMoveIn(folder.path)).toBe(false);
});
