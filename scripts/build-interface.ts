import { createHash } from 'node:crypto';
import { readFile, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { replaceFile } from '../common/replace-file.ts';
import { collectFiles } from '../common/walk-files.ts';

const root = join(import.meta.dirname, '..');
const stamp = join(root, 'dist', 'renderer.stamp');

/** Builds the window's page when its sources have changed since the last time. */
export async function buildInterface(): Promise<void> {
  const state = await sourceState();
  if ((await readFile(stamp, 'utf8').catch(() => '')) === state) return;
  console.log('[build] Building the interface …');
  const { build } = await import('vite');
  await build({ configFile: join(root, 'vite.config.ts'), logLevel: 'warn' });
  await replaceFile(stamp, state);
}

async function sourceState(): Promise<string> {
  const folders = ['renderer', 'shared'].map((start) => collectFiles(root, { start, sort: true }));
  const files = [...(await Promise.all(folders)).flat(), 'vite.config.ts', 'package-lock.json'];
  const states = await Promise.all(
    files.map(async (file) => {
      const { mtimeMs, size } = await stat(join(root, file));
      return `${file} ${mtimeMs} ${size}`;
    }),
  );
  return createHash('sha256').update(states.join('\n')).digest('hex');
}
