import { lstat } from 'node:fs/promises';
import { resolve } from 'node:path';

/** Fails when there is nothing to move; the package itself would say nothing. */
export async function moveToTrash(path: string): Promise<void> {
  const full = resolve(path);
  await lstat(full);
  const { default: trash } = await import('trash');
  await trash(full, { glob: false });
}
