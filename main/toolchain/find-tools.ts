import { homedir } from 'node:os';
import { join } from 'node:path';
import { isProgram } from '../../common/processes/is-program.ts';
import { runProgram } from '../../common/processes/run-program.ts';

export interface Tools {
  /** They come with the application, together with its own package store. */
  bundled: boolean;
  nodeBin: string;
  pnpmBin: string;
}

/** Where the programs that come with the application lie below its `runtime` folder. */
export function bundledTools(runtime: string, platform = process.platform): Tools {
  const at = (name: string) =>
    platform === 'win32' ? join(runtime, `${name}.exe`) : join(runtime, 'bin', name);
  return { bundled: true, nodeBin: at('node'), pnpmBin: at('pnpm') };
}

/** The application's own Node.js and pnpm where it brings both, else those of the system. */
export async function findTools(runtime: string, env: NodeJS.ProcessEnv): Promise<Tools> {
  const own = bundledTools(runtime);
  if (isProgram(own.nodeBin) && isProgram(own.pnpmBin)) return own;
  const [node, pnpmBin] = await Promise.all([askShell('node', env), findPnpm(env)]);
  return { bundled: false, nodeBin: node || 'node', pnpmBin };
}

async function findPnpm(env: NodeJS.ProcessEnv = process.env): Promise<string> {
  const usual = [join(homedir(), '.local/bin/pnpm'), '/opt/homebrew/bin/pnpm', '/usr/local/bin/pnpm'];
  return usual.find(isProgram) ?? ((await askShell('pnpm', env)) || 'pnpm');
}

/** A program started from the desktop doesn't know the search path that the user's shell has set up. */
async function askShell(name: string, env: NodeJS.ProcessEnv): Promise<string> {
  try {
    const { code, output } = await runProgram('/bin/zsh', ['-lc', `command -v ${name}`], {
      env,
      timeoutMs: 10_000,
    });
    return code === 0 ? (output.trim().split('\n').at(-1) ?? '') : '';
  } catch {
    return '';
  }
}
