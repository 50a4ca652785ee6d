import { readdirSync, realpathSync, rmSync } from 'node:fs';
import { homedir } from 'node:os';
import { basename, join } from 'node:path';
import { isRunning } from '../../common/processes/is-running.ts';
import { findBrowser } from './find.ts';

/** The folder of the browsers' profiles. A browser from a snap can't write where programs keep their settings. */
export function profilesFolder(userData: string, program = findBrowser(), home = homedir()): string {
  const isSnap = program !== undefined && basename(realpathSync(program)) === 'snap';
  return join(isSnap ? join(home, 'snap', 'chromium', 'common', userData) : userData, 'browser');
}

/**
 * The same for a start that may stand beside others: two browsers can't share a profile. It goes with the next such
 * start, as the browser still writes while this process leaves.
 */
export function ownProfilesFolder(userData: string): string {
  const folder = join(profilesFolder(userData), 'scripted');
  for (const pid of namesIn(folder)) {
    if (!isRunning(Number(pid))) rmSync(join(folder, pid), { recursive: true, force: true });
  }
  return join(folder, String(process.pid));
}

function namesIn(folder: string): string[] {
  try {
    return readdirSync(folder);
  } catch {
    return [];
  }
}
