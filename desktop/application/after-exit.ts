import type { Command } from '../system/start-alone.ts';

/** A shell script that begins once the process has gone, `first` at once. Its own values stand in `$2`, `$3` and so on. */
export const scriptAfterExit = (pid: number, script: string, values: string[], first = ''): Command => ({
  command: '/bin/sh',
  args: [
    '-c',
    `${first}\nwhile kill -0 "$1" 2>/dev/null; do sleep 0.2; done\n${script}`,
    'sh',
    String(pid),
    ...values,
  ],
});
