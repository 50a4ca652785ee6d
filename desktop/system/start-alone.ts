import { spawn } from 'node:child_process';
import { tmpdir } from 'node:os';
import { after } from '../../common/waiting/sleep.ts';

export interface Command {
  command: string;
  args: string[];
  env?: NodeJS.ProcessEnv;
}

export const powerShellPath = 'powershell.exe';

/** Programs that open things leave at once when they fail, but may stay as long as the thing is open. */
const patienceMs = 1_500;

/**
 * Starts a program that outlives us. Answers its exit code, or 0 when it is still at work after a moment.
 * Rejects when it can't be started.
 */
export function startAlone({ command, args, env }: Command): Promise<number> {
  const child = spawn(command, args, {
    env: { ...process.env, ...env },
    // Not in our own folder: an update may replace it.
    cwd: tmpdir(),
    // On Windows a detached program has no console, and without one PowerShell ends before it has done anything.
    detached: command !== powerShellPath,
    stdio: 'ignore',
    windowsHide: true,
  });
  return new Promise((resolve, reject) => {
    after(patienceMs, () => {
      child.unref();
      resolve(0);
    });
    child.once('error', reject);
    child.once('exit', (code) => resolve(code ?? 1));
  });
}
