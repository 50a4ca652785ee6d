import { spawn } from 'node:child_process';
import { after } from '../../common/sleep.ts';

export interface Command {
  command: string;
  args: string[];
  env?: Record<string, string>;
  /** Windows: the arguments are quoted already. */
  verbatim?: boolean;
}

/** Programs that open things leave at once when they fail, but may stay as long as the thing is open. */
const PATIENCE_MS = 1_500;

/**
 * Starts a program that outlives us. Answers its exit code, or 0 when it is still at work after a moment.
 * Rejects when it can't be started.
 */
export function startAlone({ command, args, env, verbatim }: Command): Promise<number> {
  const child = spawn(command, args, {
    env: { ...process.env, ...env },
    detached: true,
    stdio: 'ignore',
    windowsHide: true,
    windowsVerbatimArguments: verbatim,
  });
  child.unref();
  return new Promise((resolve, reject) => {
    const stopWaiting = after(PATIENCE_MS, () => resolve(0));
    child.once('error', (error) => {
      stopWaiting();
      reject(error);
    });
    child.once('exit', (code) => {
      stopWaiting();
      resolve(code ?? 1);
    });
  });
}
