import { execFileSync } from 'node:child_process';
import { chmod } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { testFolder } from '../../account/session.fixture.ts';
import { writeFiles } from '../../projects/projects.fixture.ts';
import { publishWorkflowTemplate } from './publish-workflow.ts';

const workflow = publishWorkflowTemplate({ appId: '', cloudUrl: '', branch: 'main', app: false, digest: '' });
const check = /name: Type check.*?run: \|\n(.*?)\n {6}- name/s.exec(workflow)?.[1] ?? 'exit 9';

const [tsc, vueTsc] = ['node_modules/.bin/tsc', 'node_modules/.bin/vue-tsc'];
const [sound, faulty] = ['#!/bin/sh\n', '#!/bin/sh\nexit 2\n'];
const typed = { 'package.json': '{}', 'tsconfig.json': '{}' };
const pnpm = '#!/bin/sh\n[ "$1" != exec ] || { shift; "node_modules/.bin/$@"; }\n';

test
  .skipIf(process.platform === 'win32')
  .for<[site: string, files: Record<string, string>, passes: boolean]>([
    ['pages only', { 'index.html': '' }, true],
    ['JavaScript', { 'package.json': '{}', [tsc]: faulty }, true],
    ['types that nothing checks', typed, true],
    ['types with a fault', { ...typed, [tsc]: faulty }, false],
    ['Vue, which has a checker of its own', { ...typed, [vueTsc]: sound, [tsc]: faulty }, true],
  ])('publishing on push lets a site through as it should: %s', async ([, files, passes]) => {
  const dir = await writeFiles(await testFolder(), { 'bin/pnpm': pnpm, ...files });
  for (const program of ['bin/pnpm', tsc, vueTsc]) await chmod(join(dir, program), 0o755).catch(() => {});
  const env = { PATH: `${join(dir, 'bin')}:${process.env.PATH}` };
  const run = () => execFileSync('bash', ['-e', '-c', check], { cwd: dir, env, stdio: 'pipe' });
  if (passes) run();
  else expect(run).toThrow();
});
