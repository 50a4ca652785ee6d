import { stat } from 'node:fs/promises';
import { join } from 'node:path';

/** Whether pnpm has noted a folder's packages since their lists last changed. Asking it takes a start some tenths of a second. */
export async function isInstalled(folder: string): Promise<boolean> {
  const files = ['node_modules/.pnpm-workspace-state-v1.json', 'package.json', 'pnpm-lock.yaml'];
  const changedAt = async (file: string) =>
    (await stat(join(folder, file)).catch(() => undefined))?.mtimeMs ?? 0;
  const [noted = 0, ...lists] = await Promise.all(files.map(changedAt));
  return noted > Math.max(...lists);
}
