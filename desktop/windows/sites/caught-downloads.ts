import { mkdir, readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Download } from '../pages/downloads.ts';

// What is caught from a site is a secret that the site hands out once. The browser can only put it into files.

export const downloadsOf = (profile: string) => join(profile, 'downloads');
export const cacheOf = (profile: string) => join(profile, 'cache');

/** Throws when the browser couldn't save a small file. */
export async function checkRoom(profile: string): Promise<void> {
  const trial = join(downloadsOf(profile), 'trial');
  await mkdir(downloadsOf(profile), { recursive: true, mode: 0o700 });
  await writeFile(trial, new Uint8Array(256 * 1024)).finally(() => rm(trial, { force: true }));
}

export async function takeText(download: Download): Promise<string> {
  const file = await download.file;
  return readFile(file, 'utf8').finally(() => rm(file, { force: true }));
}

/** Removes what a download may have left in a profile whose browser isn't running. Never fails. */
export async function removeTraces(profile: string): Promise<void> {
  for (const folder of [downloadsOf(profile), cacheOf(profile)]) {
    await rm(folder, { recursive: true, force: true, maxRetries: 5 }).catch((error: unknown) =>
      console.warn('[window]', error),
    );
  }
}

/** The last run may have been killed in the middle of a download. */
export async function removeOldTraces(profiles: string): Promise<void> {
  for (const name of await readdir(profiles).catch(() => [])) await removeTraces(join(profiles, name));
}
