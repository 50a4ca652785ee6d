import { lstat } from 'node:fs/promises';
import { resolve } from 'node:path';
import trash from 'trash';

/** Fails when there is nothing to move; the package itself would say nothing. */
export async function moveToTrash(path: string): Promise<void> {
  const full = resolve(path);
  await lstat(full);
  await trash(full, { glob: false });
}
