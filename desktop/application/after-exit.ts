import { spawn } from 'node:child_process';

export interface Command {
  command: string;
  args: string[];
  env?: Record<string, string>;
}

/** Starts a program that outlives us. */
export function startAlone({ command, args, env }: Command): void {
  const child = spawn(command, args, {
    env: { ...process.env, ...env },
    detached: true,
    stdio: 'ignore',
    windowsHide: true,
    cwd: process.platform === 'win32' ? undefined : '/',
  });
  child.on('error', (error) => console.error(`${command} can't be started:`, error));
  child.unref();
}

/** A shell script that begins once the process has gone. Its own values stand in `$2`, `$3` and so on. */
export const scriptAfterExit = (pid: number, script: string, values: string[]): Command => ({
  command: '/bin/sh',
  args: ['-c', `while kill -0 "$1" 2>/dev/null; do sleep 0.2; done\n${script}`, 'sh', String(pid), ...values],
});
