import { execFileSync } from 'node:child_process';
import { cp, mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { monitorEventLoopDelay } from 'node:perf_hooks';
import { type BenchRow, inMs, measure, percentile } from '../../common/bench.ts';
import { collectFiles } from '../../common/files/walk-files.ts';
import { createGit } from '../git/git.ts';
import { collectPublishFiles } from './collect-files.ts';
import { packTarGz } from './tar-gz.ts';

/** Real code, our own: made-up lines compress many times faster. */
async function makeProject(dir: string): Promise<void> {
  const main = join(import.meta.dirname, '..');
  const sources = await collectFiles(main, { sort: true, include: (name) => name.endsWith('.ts') });
  for (let index = 0; index < 3_000; index++) {
    const source = join(main, sources[index % sources.length] ?? '');
    await cp(source, join(dir, 'src', String(index % 60), `${index}.ts`));
  }
}

/** From a project's folder to its archive, and how long that keeps the main process from answering. */
export async function benchPacking(): Promise<BenchRow[]> {
  const root = await mkdtemp(join(tmpdir(), 'tova-bench-'));
  const dir = join(root, 'project');
  const git = createGit({ noteForAgent: () => {} });
  try {
    await makeProject(dir);
    await git.initRepo(dir);
    await git.saveAll(dir, 'bench');
    const times: Record<'tar' | 'ours', number[]> = { tar: [], ours: [] };
    let held = 0;
    // In turns, so that a busy moment of the machine meets both.
    for (let round = 0; round < 3; round++) {
      times.tar.push(await measure(() => execFileSync('tar', ['-czf', '../tar.tgz', 'src'], { cwd: dir })));
      const delay = monitorEventLoopDelay({ resolution: 1 });
      delay.enable();
      times.ours.push(await measure(async () => packTarGz(await collectPublishFiles(git, dir))));
      delay.disable();
      held = Math.max(held, delay.max / 1e6);
    }
    const [tar, ours] = [percentile(times.tar, 0.5), percentile(times.ours, 0.5)];
    return [
      { name: 'packing 3,000 files', value: inMs(ours), compare: `tar ${inMs(tar)}`, limit: inMs(tar * 1.5) },
      { name: 'main process held by packing', value: inMs(held), limit: inMs(50) },
    ];
  } finally {
    await git.stop();
    await rm(root, { recursive: true, force: true });
  }
}
