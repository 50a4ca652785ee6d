import { mkdirSync, writeFileSync } from 'node:fs';
import { cp, mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { monitorEventLoopDelay } from 'node:perf_hooks';
import { type BenchRow, inMs, measure } from '../../../common/bench.ts';
import { runChecks } from './run-checks.ts';

const fileCount = 5_000;
const template = join(import.meta.dirname, '../../../packages/templates/mobile-expo');

const screen = (index: number) =>
  `export function Row${index}({ title }: Props) {\n  return <Text style={styles.title}>{title}</Text>;\n}\n`.repeat(
    30,
  );

/** Nothing is found in it, so every search runs to the end; with a sign-up there are the most searches. */
async function makeApp(dir: string): Promise<void> {
  await cp(template, dir, { recursive: true, filter: (path) => !path.endsWith('node_modules') });
  writeFileSync(join(dir, 'app', 'account.ts'), 'signUp(email);\n');
  for (let index = 0; index < fileCount; index++) {
    const folder = join(dir, 'src', String(index % 100));
    mkdirSync(folder, { recursive: true });
    writeFileSync(join(folder, `${index}.tsx`), screen(index));
  }
}

export async function benchChecks(): Promise<BenchRow[]> {
  const dir = await mkdtemp(join(tmpdir(), 'tova-bench-'));
  try {
    await makeApp(dir);
    const delay = monitorEventLoopDelay({ resolution: 1 });
    delay.enable();
    const ms = await measure(() => runChecks({ dir, stack: 'expo', targets: ['android', 'ios'] }));
    delay.disable();
    return [
      { name: `Readiness check of an app with ${fileCount} files`, value: inMs(ms), limit: '1 s' },
      { name: '  longest pause of the main process meanwhile', value: inMs(delay.max / 1e6) },
    ];
  } finally {
    await rm(dir, { recursive: true, force: true });
  }
}
