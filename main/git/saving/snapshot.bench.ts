import { execFileSync } from 'node:child_process';
import { mkdirSync, writeFileSync } from 'node:fs';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { monitorEventLoopDelay } from 'node:perf_hooks';
import { type BenchRow, inMs, measure } from '../../../common/bench.ts';
import { createGit } from '../git.ts';

const fileCount = 3_000;
function makeProject(dir: string): void {
  for (let index = 0; index < fileCount; index++) {
    const folder = join(dir, 'src', String(index % 60));
    mkdirSync(folder, { recursive: true });
    writeFileSync(join(folder, `${index}.ts`), `export const value${index} = ${index};\n`.repeat(60));
  }
}

const changeOne = (dir: string) => writeFileSync(join(dir, 'src', '1', '1.ts'), 'export const value1 = 0;\n');

/** undefined where there is no git program. */
async function measureProgram(dir: string): Promise<{ first: number; next: number } | undefined> {
  const run = (...args: string[]) => execFileSync('git', args, { cwd: dir, stdio: 'ignore' });
  const commit = () => {
    run('add', '-A');
    run('-c', 'user.name=bench', '-c', 'user.email=bench@localhost', 'commit', '-m', 'bench');
  };
  try {
    run('init');
  } catch {
    return undefined;
  }
  const first = await measure(commit);
  changeOne(dir);
  return { first, next: await measure(commit) };
}

/** How long a project's snapshots take, and how long they keep the main process from answering. */
export async function benchSnapshots(): Promise<BenchRow[]> {
  const root = await mkdtemp(join(tmpdir(), 'tova-bench-'));
  const git = createGit({ noteForAgent: () => {} });
  try {
    const [ours, theirs] = [join(root, 'ours'), join(root, 'theirs')];
    makeProject(ours);
    makeProject(theirs);
    await git.initRepo(ours);
    const delay = monitorEventLoopDelay({ resolution: 1 });
    delay.enable();
    const first = await measure(() => git.commitAll(ours, 'first'));
    changeOne(ours);
    const next = await measure(() => git.commitAll(ours, 'next'));
    delay.disable();
    const program = await measureProgram(theirs);
    return [
      {
        name: `Snapshot of ${fileCount} new files`,
        value: inMs(first),
        compare: program && inMs(program.first),
        limit: '1 s',
      },
      {
        name: 'Snapshot of one changed file',
        value: inMs(next),
        compare: program && inMs(program.next),
        limit: '200 ms',
      },
      { name: 'Longest pause of the main process meanwhile', value: inMs(delay.max / 1e6), limit: '50 ms' },
    ];
  } finally {
    await git.stop();
    await rm(root, { recursive: true, force: true });
  }
}
