import { spawn } from 'node:child_process';
import { chmod, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { ownTemporaryFolder } from '../../../common/files/own-temporary-folder.ts';
import { killOrphanPreviews } from './left-overs.ts';

test.skipIf(process.platform === 'win32')(
  'a list that others could have written ends no process',
  async () => {
    const shared = await mkdtemp(join(tmpdir(), 'tova-shared-'));
    const bystander = spawn('cat', { detached: true });
    onTestFinished(async () => {
      vi.unstubAllEnvs();
      bystander.kill();
      await rm(shared, { recursive: true });
    });
    vi.stubEnv('TMPDIR', shared).stubEnv('HOME', shared);
    const open = ownTemporaryFolder('tova');
    await chmod(open, 0o777);
    const planted = JSON.stringify({ x: { owner: 0, pids: [bystander.pid], at: Date.now() + 60_000 } });
    for (const folder of [shared, open]) await writeFile(join(folder, 'tova-previews.json'), planted);
    expect(await killOrphanPreviews()).toBe(0);

    await writeFile(join(ownTemporaryFolder('tova'), 'tova-previews.json'), planted);
    expect(await killOrphanPreviews()).toBe(1);
  },
);
