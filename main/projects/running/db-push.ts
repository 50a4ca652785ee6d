import { runLogged } from './run-logged.ts';

export interface DbPushResult {
  ok: boolean;
  output: string;
}

/** Brings a project's database in line with its schema. */
export async function runDbPush(dir: string, pnpmBin: string, env: NodeJS.ProcessEnv): Promise<DbPushResult> {
  const { code, output } = await runLogged(pnpmBin, ['db:push'], { cwd: dir, env, keep: 1_500 });
  // The last line is shown as the reason, and pnpm's own says only that the script has failed.
  return { ok: code === 0, output: output.replace(/^.*ELIFECYCLE.*$/gm, '').trimEnd() };
}
