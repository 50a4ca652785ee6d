/** Formatting, types and then the tests; `--static` leaves the tests out. Further words choose test files. */
import { spawnSync } from 'node:child_process';
import { join } from 'node:path';
import { placeTools, seedStore } from './seed.ts';

const root = join(import.meta.dirname, '..');
const words = process.argv.slice(2);
const chosen = words.filter((word) => word !== '--static');
const program = (...path: string[]) => join(root, 'node_modules', ...path);

const checks: [string, string[]][] = [
  [
    'Format and lint',
    [
      program('@biomejs', 'biome', 'bin', 'biome'),
      'ci',
      `--colors=${process.stdout.isTTY ? 'force' : 'off'}`,
    ],
  ],
  ['Types', [program('typescript', 'bin', 'tsc'), '-p', '.']],
  ['Types of what both sides share', [program('typescript', 'bin', 'tsc'), '-p', 'shared']],
];
const tests: [string, string[]] = ['Tests', [program('vitest', 'vitest.mjs'), 'run', ...chosen]];
const steps = chosen.length > 0 ? [tests] : words.includes('--static') ? checks : [...checks, tests];

for (const [name, args] of steps) {
  if (name === tests[0]) await bringPackages();
  console.log(`\n${name}`);
  const { status } = spawnSync(process.execPath, args, { cwd: root, stdio: 'inherit' });
  if (status !== 0) process.exit(status ?? 1);
}

/** Several tests make websites: their packages are fetched once, before all of them want to. With `CI` set, none is skipped. */
async function bringPackages(): Promise<void> {
  try {
    await placeTools();
    await seedStore();
  } catch (error) {
    if (process.env.CI) throw error;
    console.warn('[seed] Tests that make websites are skipped:', error);
  }
}
