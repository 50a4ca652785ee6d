import { runProgram } from '../../../common/processes/run-program.ts';
import { fieldOf } from '../../../shared/as-object.ts';
import { installEnvironment, pnpmBin } from './environment.ts';
import { readManifest } from './site-plan.ts';

export interface NextBuild {
  folder: string;
  env: NodeJS.ProcessEnv;
  packageStore: string;
  signal: AbortSignal;
  log(text: string): void;
}

const timeoutMs = 7 * 60_000;

/** Installs a site's packages and builds it. Throws what the failed step has printed. */
export async function buildNext({ folder, env, packageStore, signal, log }: NextBuild): Promise<void> {
  const pnpm = (args: string[], environment: NodeJS.ProcessEnv) =>
    runProgram(pnpmBin, args, { cwd: folder, env: environment, signal, timeoutMs });
  const install = (...how: string[]) =>
    pnpm(
      ['install', ...how, '--ignore-scripts', '--ignore-pnpmfile', '--store-dir', packageStore],
      installEnvironment(),
    );
  const check = (step: string, { code, output, ended }: Awaited<ReturnType<typeof pnpm>>) => {
    log(`$ pnpm ${step}\n${output}\n`);
    if (code !== 0) throw new Error(ended ? `pnpm ${step}: ${ended}` : output);
  };

  // What the preview has installed is in the store, so most sites need no network.
  const offline = await install('--offline', '--frozen-lockfile', '--trust-lockfile');
  check('install', offline.code === 0 ? offline : await install('--prefer-offline', '--no-frozen-lockfile'));
  const hasScript = fieldOf(fieldOf(await readManifest(folder), 'scripts'), 'build');
  const build = hasScript ? ['run', 'build'] : ['exec', 'next', 'build'];
  check(build.join(' '), await pnpm(build, env));
}
