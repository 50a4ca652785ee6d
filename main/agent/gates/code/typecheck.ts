import { join } from 'node:path';
import { readIfThere } from '../../../../common/files/read-if-there.ts';
import { pathExists } from '../../../../common/files/walk-files.ts';
import { parseObject } from '../../../../common/formats/json-text.ts';
import { fieldOf } from '../../../../shared/as-object.ts';
import { runProcess } from '../../tools/commands/run-process.ts';
import type { GateProject } from '../quality-context.ts';
import type { TypecheckResult } from '../results.ts';

export interface TypecheckOptions extends Pick<GateProject, 'projectDir' | 'env' | 'git'> {
  pnpmBin?: string;
  /** It has failed before: all parts are looked at, changed or not. */
  again?: boolean;
}

/** Checks the whole project with its own compiler; nothing where none can run. */
export async function runTypecheck(
  { projectDir: cwd, pnpmBin = 'pnpm', env, git, again = false }: TypecheckOptions,
  template: GateProject['template'],
  signal?: AbortSignal,
): Promise<TypecheckResult | undefined> {
  if (template === 'external') return undefined;
  async function check(folder: string): Promise<TypecheckResult | undefined> {
    const found = await Promise.all(
      ['node_modules', 'tsconfig.json'].map((name) => pathExists(join(folder, name))),
    );
    if (found.includes(false)) return undefined;
    const { code, output } = await runProcess(pnpmBin, await typecheckCommand(folder), {
      cwd: folder,
      projectDir: cwd,
      env,
      signal,
      timeoutMs: 180_000,
    });
    return { ok: code === 0, output };
  }

  // An app's compiler leaves its server out.
  const changed = template === 'mobile-expo' ? await git.listUncommittedFiles(cwd) : [];
  const withServer =
    changed.some((path) => path.startsWith('server/')) || (again && template === 'mobile-expo');
  const [own, server] = await Promise.all([check(cwd), withServer ? check(join(cwd, 'server')) : undefined]);
  if (!server || server.ok) return own ?? server;
  return { ok: false, output: `${own?.output ?? ''}\n### server/\n${server.output}`.trim() };
}

/** The templates' own script first makes the types of their pages anew: those of a deleted page would fail. */
async function typecheckCommand(folder: string): Promise<string[]> {
  const { scripts } = parseObject((await readIfThere(join(folder, 'package.json'))) ?? null) ?? {};
  return fieldOf(scripts, 'typecheck')
    ? ['run', '--silent', 'typecheck']
    : ['exec', 'tsc', '--noEmit', '--pretty', 'false'];
}
