import { chmod, mkdir } from 'node:fs/promises';
import { homedir } from 'node:os';
import { isBelow } from './path-inside.ts';

/** Keeps other users of the computer out of a folder. One outside the home folder may be shared on purpose. */
export async function closeToOthers(folder: string): Promise<void> {
  await mkdir(folder, { recursive: true, mode: 0o700 });
  if (isBelow(homedir(), folder)) await chmod(folder, 0o700);
}
