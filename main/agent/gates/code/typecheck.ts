import { join } from 'node:path';
import { pathExists } from '../../../../common/walk-files.ts';
import { runProcess } from '../../tools/commands/run-process.ts';
import type { GateProject } from '../context.ts';
import type { TypecheckResult } from '../results.ts';

export interface TypecheckOptions extends Pick<GateProject, 'projectDir' | 'env'> {
  pnpmBin?: string;
}

/** Checks the whole project with its own compiler. */
export async function runTypecheck(
  { projectDir: cwd, pnpmBin = 'pnpm', env }: TypecheckOptions,
  template: GateProject['template'],
  signal?: AbortSignal,
): Promise<TypecheckResult> {
  const found = await Promise.all(
    ['node_modules', 'tsconfig.json'].map((name) => pathExists(join(cwd, name))),
  );
  if (template === 'external' || found.includes(false)) return { ok: true, output: '' };
  const args = ['exec', 'tsc', '--noEmit', '--pretty', 'false'];
  const { code, output } = await runProcess(pnpmBin, args, { cwd, env, signal, timeoutMs: 180_000 });
  return { ok: code === 0, output };
}
