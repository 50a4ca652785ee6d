import { spawn } from 'node:child_process';
import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { expect, test } from 'vitest';
import { readIfThere } from '../../common/files/read-if-there.ts';
import { runProgram } from '../../common/processes/run-program.ts';
import { installer, installerName } from '../../desktop/updates/install.ts';
import { layoutFor } from './layout.ts';

test.runIf(process.platform !== 'win32').each([
  ['linux', 'tova'],
  ['darwin', 'Contents/MacOS/Tova'],
] as const)('on %s a start waits until an update has taken its place', async (platform, starter) => {
  const home = await mkdtemp(join(tmpdir(), 'tova-starter-'));
  const place = { folder: join(home, 'my Tova'), start: [] };
  const { resources, starters } = layoutFor(platform, '1.0.0');
  for (const [folder, version] of [
    [place.folder, 'old'],
    [`${place.folder}.update-new`, 'new'],
  ] as const) {
    const programs = {
      [starter]: starters[starter],
      [`${resources}/runtime/bin/node`]: `#!/bin/sh\necho ${version}`,
    };
    for (const [path, text = ''] of Object.entries(programs)) {
      await mkdir(dirname(join(folder, path)), { recursive: true });
      await writeFile(join(folder, path), text, { mode: 0o755 });
    }
  }
  // Before macOS 12.3 it knows no `-f`.
  const oldTools = join(home, 'tools');
  await mkdir(oldTools);
  await writeFile(join(oldTools, 'readlink'), '#!/bin/sh\necho "illegal option" >&2; exit 1', {
    mode: 0o755,
  });
  const env =
    platform === 'darwin' ? { ...process.env, PATH: `${oldTools}:${process.env.PATH}` } : process.env;
  const running = spawn('cat');
  const archive = join(home, 'archive');
  const { command, args } = installer({ archive, place, restart: true, pid: running.pid ?? 0 }, platform);
  const installed = runProgram(command, args);
  await expect.poll(() => readIfThere(place.folder + installerName)).toMatch(/\d\n/);
  const started = runProgram(join(place.folder, starter), [], { env });
  running.stdin.end();
  expect(await started).toMatchObject({ code: 0, output: 'new' });
  await installed;
  await rm(home, { recursive: true });
});
