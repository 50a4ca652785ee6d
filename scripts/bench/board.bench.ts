import { join } from 'node:path';
import { type BenchRow, inMs, measure, percentile } from '../../common/bench.ts';
import { createGit } from '../../main/git/git.ts';
import { writeFiles } from '../../main/projects/projects.fixture.ts';
import { expoApp } from '../../main/publishing/board/board.fixture.ts';
import { bridgeOf, signIn } from '../../tests/support/agent.ts';
import { withFreshTova } from '../../tests/support/with-fresh-tova.ts';

const [fileCount, commitCount] = [5_000, 50];

/** The board of a large app as the window asks for it, well after its last builds. */
export async function benchBoard(): Promise<BenchRow[]> {
  let path = '';
  const makeApp = async (projectsRoot: string) => {
    const code = Array.from({ length: fileCount }, (_, n) => [
      `src/${n % 80}/${n}.ts`,
      `export const n = ${n};\n`,
    ]);
    path = await writeFiles(join(projectsRoot, '..', 'tide'), { ...expoApp(), ...Object.fromEntries(code) });
  };
  return withFreshTova(async (page, cloud) => {
    await signIn({ page, cloud });
    const bridge = bridgeOf(page);
    let token = '';
    const staging = await measure(async () => {
      ({ token } = await bridge.publishPrepare({ origin: 'folder', path }));
    });
    const { id, dir } = await bridge.publishCreate({
      token,
      name: 'Tide',
      appRoot: '.',
      targets: ['android', 'ios'],
    });
    await bridge.publishGenerateKey(id, false);
    for (const platform of ['android', 'ios'] as const) await bridge.publishBuild(id, platform);
    await addCommits(dir);
    await bridge.publishCheck(id);

    const median = async (ask: () => Promise<unknown>) => {
      const times: number[] = [];
      for (let n = 0; n < 9; n++) times.push(await measure(ask));
      return inMs(percentile(times, 0.5));
    };
    return [
      { name: 'Staging a folder of 5,000 files', value: inMs(staging) },
      {
        name: `Its board, ${commitCount} commits after its builds`,
        value: await median(() => bridge.publishBoard(id)),
        limit: '200 ms',
      },
      {
        name: 'Its check, when nothing has changed',
        value: await median(() => bridge.publishCheck(id, true)),
      },
    ];
  }, makeApp);
}

async function addCommits(dir: string): Promise<void> {
  const git = createGit({ noteForAgent: () => {} });
  for (let n = 0; n < commitCount; n++) {
    await git.saveAll(await writeFiles(dir, { 'src/changed.ts': `// ${n}\n` }), `turn: change ${n}`);
  }
  await git.stop();
}
