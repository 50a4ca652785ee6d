import { stat, utimes } from 'node:fs/promises';
import { join } from 'node:path';
import type { ProgramResult } from '../../../common/processes/run-program.ts';

/**
 * Asking pnpm takes some tenths of a second, so it is asked only where a list of packages is newer than its notes, or it is
 * itself: another version may lay all packages anew.
 */
export async function installWhereDue(
  folder: string,
  pnpmBin: string,
  install: () => Promise<ProgramResult>,
): Promise<void> {
  const notes = join(folder, 'node_modules', '.pnpm-workspace-state-v1.json');
  const causes = [join(folder, 'package.json'), join(folder, 'pnpm-lock.yaml'), pnpmBin];
  const [noted = 0, ...changed] = await Promise.all([notes, ...causes].map(changedAt));
  if (noted > Math.max(...changed)) return;
  const { code } = await install();
  // It leaves them as they are where only other lines of `package.json` have changed.
  if (code === 0 && noted > 0 && (await changedAt(notes)) === noted)
    await utimes(notes, new Date(), new Date());
}

/** On this computer: an archive or an update may bring files with older dates. */
const changedAt = async (file: string) => (await stat(file).catch(() => undefined))?.ctimeMs ?? 0;
