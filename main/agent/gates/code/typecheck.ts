import { join } from 'node:path';
import { pathExists } from '../../../../common/files/walk-files.ts';
import { runProcess } from '../../tools/commands/run-process.ts';
import type { GateProject } from '../context.ts';
import type { TypecheckResult } from '../results.ts';

export interface TypecheckOptions extends Pick<GateProject, 'projectDir' | 'env' | 'git'> {
  pnpmBin?: string;
}

const passed: TypecheckResult = { ok: true, output: '' };

/** Checks the whole project with its own compiler. */
export async function runTypecheck(
  { projectDir: cwd, pnpmBin = 'pnpm', env, git }: TypecheckOptions,
  template: GateProject['template'],
  signal?: AbortSignal,
): Promise<TypecheckResult> {
  if (template === 'external') return passed;
  async function check(folder: string, args: string[]): Promise<TypecheckResult> {
    const found = await Promise.all(
      ['node_modules', 'tsconfig.json'].map((name) => pathExists(join(folder, name))),
    );
    if (found.includes(false)) return passed;
    const { code, output } = await runProcess(pnpmBin, args, {
      cwd: folder,
      env,
      signal,
      timeoutMs: 180_000,
    });
    return { ok: code === 0, output };
  }

  // An app's compiler leaves its server out. That has a script, which first makes the types of its routes.
  const changed = template === 'mobile-expo' ? await git.listUncommittedFiles(cwd) : [];
  const [own, server] = await Promise.all([
    check(cwd, ['exec', 'tsc', '--noEmit', '--pretty', 'false']),
    changed.some((path) => path.startsWith('server/'))
      ? check(join(cwd, 'server'), ['run', '--if-present', 'typecheck'])
      : passed,
  ]);
  return server.ok ? own : { ok: false, output: `${own.output}\n### server/\n${server.output}`.trim() };
}
