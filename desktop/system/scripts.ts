import type { Command } from './start-alone.ts';

/** Values reach the script as arguments, never within its text: `item 1 of argv` is the first. */
export const appleScript = (lines: string[], values: string[]): Command => ({
  command: 'osascript',
  args: [...['on run argv', ...lines, 'end run'].flatMap((line) => ['-e', line]), '--', ...values],
});

/** Values reach the script as environment variables, never within its text. */
export const powerShell = (lines: string[], values: Record<string, string>): Command => ({
  command: 'powershell.exe',
  args: [
    '-NoProfile',
    '-STA',
    '-Command',
    ["$ErrorActionPreference = 'Stop'", '[Console]::OutputEncoding = [Text.Encoding]::UTF8', ...lines].join(
      '; ',
    ),
  ],
  env: values,
});
