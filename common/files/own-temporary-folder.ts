import { lstatSync, mkdirSync } from 'node:fs';
import { tmpdir, userInfo } from 'node:os';
import { join } from 'node:path';

/** A temporary folder that every start finds again, and in which no other user can read or plant anything. */
export function ownTemporaryFolder(name: string, parent = tmpdir()): string {
  const { uid } = userInfo();
  const folder = join(parent, `${name}-${uid}`);
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  // There each user has a temporary folder of their own.
  if (process.platform === 'win32') return folder;
  const found = lstatSync(folder);
  if (!found.isDirectory() || found.uid !== uid || (found.mode & 0o077) !== 0) {
    throw new Error(`${folder} belongs to somebody else or is open to others. Remove it and start again.`);
  }
  return folder;
}
