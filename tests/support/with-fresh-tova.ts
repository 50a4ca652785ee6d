import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { startProgram } from '../../common/processes/run-program.ts';
import { controlCloud } from '../../dev/cloud/control/client.ts';
import { attachToWindow } from './attach-to-window.ts';

const root = join(import.meta.dirname, '../..');

/** For benchmarks, which have no test runner to tidy up: the application with folders of its own, gone afterwards. */
export async function withFreshTova<Result>(
  use: (page: Page, cloud: ReturnType<typeof controlCloud>, pid: number) => Promise<Result>,
  beforeStart?: (projectsRoot: string) => Promise<void>,
): Promise<Result> {
  const folder = await mkdtemp(join(tmpdir(), 'tova-bench-'));
  const [userData, projects] = [join(folder, 'user'), join(folder, 'projects')];
  await beforeStart?.(projects);
  const cloudUrl = Promise.withResolvers<string>();
  const program = startProgram(process.execPath, [join(root, 'scripts/start.ts')], {
    cwd: root,
    env: {
      ...process.env,
      VELMORA_USER_DATA: userData,
      VELMORA_PROJECTS_ROOT: projects,
      TOVA_TEST_PORT: '0',
      // As the installed application's starter has it.
      MALLOC_ARENA_MAX: '2',
    },
    onLine(line) {
      const url = /^\[cloud\] (http:\S+)$/.exec(line)?.[1];
      if (url) cloudUrl.resolve(url);
    },
  });
  try {
    const page = await attachToWindow(join(userData, 'browser', 'window', 'DevToolsActivePort'));
    return await use(page, controlCloud(await cloudUrl.promise), program.pid ?? Number.NaN);
  } finally {
    await program.stop();
    await rm(folder, { recursive: true, force: true, maxRetries: 10 });
  }
}
