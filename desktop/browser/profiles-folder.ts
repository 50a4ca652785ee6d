import { realpathSync } from 'node:fs';
import { homedir } from 'node:os';
import { basename, join } from 'node:path';
import { folderOfThisRun } from '../../common/files/folder-of-this-run.ts';
import { findBrowser } from './find.ts';

/** The folder of the window's and all hidden browsers' profiles. */
export const profilesFolder = (userData: string): string =>
  placeForBrowser(join(userData, 'browser'), findBrowser());

/** The folder itself, but for a browser from a snap, which can't write where programs keep their settings. */
export function placeForBrowser(folder: string, program: string | undefined, home = homedir()): string {
  const isSnap = program !== undefined && basename(realpathSync(program)) === 'snap';
  return isSnap ? join(home, 'snap', 'chromium', 'common', folder) : folder;
}

/**
 * The same for a start that may stand beside others: two browsers can't share a profile. It goes with the next such
 * start, as the browser still writes while this process leaves.
 */
export const ownProfilesFolder = (userData: string): Promise<string> =>
  folderOfThisRun(join(profilesFolder(userData), 'scripted'));
