import { existsSync, mkdirSync, writeFileSync } from 'node:fs';
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { sourceOf } from '../../../../common/source-of.ts';
import type { RunningBrowser } from '../../../browser-link.ts';
import { appOrigin } from '../../app-origin.ts';
import { runOnEmptyPage } from '../../pages/empty-page.ts';

/** Where the interface page was before, and left what it had stored. */
const earlierOrigin = 'http://localhost:1';
const movedInMark = 'tova-moved-in';

const doneFile = (profileFolder: string) => join(profileFolder, movedInMark);

/** Asked before the browser starts. A new profile has nothing to bring. */
export function mustMoveIn(profileFolder: string): boolean {
  if (existsSync(doneFile(profileFolder))) return false;
  if (existsSync(join(profileFolder, 'Default'))) return true;
  mkdirSync(profileFolder, { recursive: true, mode: 0o700 });
  writeFileSync(doneFile(profileFolder), '');
  return false;
}

/**
 * Brings the stored values to the page's address before it first loads there. They stay at the earlier one until
 * another start has found them here: only then they have surely reached the disk.
 */
export async function moveIn(browser: RunningBrowser, profileFolder: string): Promise<void> {
  const atEarlier = <T>(script: string) => runOnEmptyPage<T>(browser, `${earlierOrigin}/`, script);
  const values = await atEarlier<Record<string, string>>('({ ...localStorage })');
  const wereHere = await runOnEmptyPage<boolean>(
    browser,
    `${appOrigin}/`,
    sourceOf(takeIn, values, movedInMark),
  );
  if (!wereHere) return;
  await atEarlier('localStorage.clear()');
  await writeFile(doneFile(profileFolder), '');
}

/** Runs in the page. The mark comes last, so where it is, all else is too. */
function takeIn(values: Record<string, string>, mark: string): boolean {
  if (localStorage.getItem(mark)) return true;
  for (const [key, value] of Object.entries({ ...values, [mark]: '1' })) localStorage.setItem(key, value);
  return false;
}
