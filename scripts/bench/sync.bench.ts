import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { monitorEventLoopDelay } from 'node:perf_hooks';
import { type BenchRow, inMs, measure } from '../../common/bench.ts';
import { controlCloud } from '../../dev/cloud/control/client.ts';
import { startCloud } from '../../dev/cloud/server.ts';
import { makeComputer, sharedGit } from '../../main/sync/computer.fixture.ts';

const fileCount = 3_000;

/** What keeping a large project in the cloud costs, with a change and without. */
export async function benchSync(): Promise<BenchRow[]> {
  const folder = await mkdtemp(join(tmpdir(), 'tova-bench-'));
  const cloud = await startCloud({ stateFolder: join(folder, 'cloud'), port: 0 });
  try {
    const control = controlCloud(cloud.url);
    const { access_token: token, user } = await control.signIn();
    const { create, work, sync } = makeComputer({ folder, cloudUrl: cloud.url, token, user });
    const files = Array.from({ length: fileCount }, (_, n) => [
      `src/${n % 60}/${n}.ts`,
      `export const value${n} = ${n};\n`.repeat(60),
    ]);
    const project = await create(Object.fromEntries(files));
    await work(project, 'first');
    const upload = async () => {
      const failure = await sync.upload(project.id);
      if (failure) throw failure;
    };

    const delay = monitorEventLoopDelay({ resolution: 1 });
    delay.enable();
    const changed = await measure(upload);
    await control.reset();
    const unchanged = await measure(upload);
    delay.disable();
    return [
      { name: `Sync of ${fileCount} files`, value: inMs(changed) },
      { name: 'Sync with nothing changed', value: inMs(unchanged) },
      { name: 'Its requests to the cloud', value: String((await control.requests()).length), limit: '0' },
      { name: 'Longest pause of the main process in both', value: inMs(delay.max / 1e6), limit: '50 ms' },
    ];
  } finally {
    await Promise.all([sharedGit.stop(), cloud.close()]);
    await rm(folder, { recursive: true, force: true });
  }
}
