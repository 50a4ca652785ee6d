import { existsSync, lstatSync, mkdirSync } from 'node:fs';
import { homedir, tmpdir, userInfo } from 'node:os';
import { join } from 'node:path';

/** A temporary folder that every start finds again, and in which no other user can read or plant anything. */
export function ownTemporaryFolder(name: string, parent = tmpdir()): string {
  const { uid } = userInfo();
  const usual = join(parent, `${name}-${uid}`);
  // Anybody may take that name first. Once it was taken, later starts stay here, also when it is free again.
  const other = join(homedir(), '.cache', `${name}-temporary`);
  if (!existsSync(other) && isPrivate(usual, uid)) return usual;
  mkdirSync(other, { recursive: true, mode: 0o700 });
  return other;
}

function isPrivate(folder: string, uid: number): boolean {
  try {
    mkdirSync(folder, { recursive: true, mode: 0o700 });
    const found = lstatSync(folder);
    // On Windows each user has a temporary folder of their own.
    if (process.platform === 'win32') return true;
    return found.isDirectory() && found.uid === uid && (found.mode & 0o077) === 0;
  } catch {
    return false;
  }
}
