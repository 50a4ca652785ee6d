import { createHash } from 'node:crypto';
import { link, mkdir, readFile, rm, stat, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { collectFiles } from '../common/files/walk-files.ts';
import { errorCode, replaceFile } from '../common/files/writing/replace-file.ts';
import { isRunning } from '../common/processes/is-running.ts';
import { runProgram } from '../common/processes/run-program.ts';
import { sleep } from '../common/waiting/sleep.ts';

const root = join(import.meta.dirname, '..');
const stamp = join(root, 'dist', 'renderer.stamp');
const lock = join(root, 'dist', 'renderer.lock');

/** Builds the window's page when its sources have changed since the last time. */
export async function buildInterface(): Promise<void> {
  const state = await sourceState();
  const isBuilt = async () => (await readFile(stamp, 'utf8').catch(() => '')) === state;
  if (await isBuilt()) return;
  await takeLock();
  try {
    if (await isBuilt()) return;
    console.log('[build] Building the interface …');
    await buildForProduction();
    await replaceFile(stamp, state);
  } finally {
    await rm(lock, { force: true });
  }
}

/**
 * In a process of its own, or the application would keep the builder's 200 MB until it quits. Under any other
 * `NODE_ENV`, as in a test, the page would get React's slow build and the paths of this computer.
 */
async function buildForProduction(): Promise<void> {
  const vite = join(root, 'node_modules', 'vite', 'bin', 'vite.js');
  const { code, output } = await runProgram(process.execPath, [vite, 'build', '--logLevel', 'warn'], {
    cwd: root,
    env: { ...process.env, NODE_ENV: 'production' },
  });
  if (code !== 0) throw new Error(`The interface could not be built:\n${output}`);
  if (output) console.warn(output);
}

/** Of several starts at once only one builds: a second build would empty the folder under the first one's window. */
async function takeLock(): Promise<void> {
  await mkdir(dirname(lock), { recursive: true });
  const mine = `${lock}.${process.pid}`;
  await writeFile(mine, String(process.pid));
  for (;;) {
    try {
      await link(mine, lock);
      return await rm(mine);
    } catch (error) {
      if (errorCode(error) !== 'EEXIST') throw error;
    }
    const holder = Number(await readFile(lock, 'utf8').catch(() => ''));
    if (holder && (holder === process.pid || !isRunning(holder))) await rm(lock, { force: true });
    else await sleep(100);
  }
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
