import { type Command, powerShellPath } from './start-alone.ts';

/** Values reach the script as arguments, never within its text: `item 1 of argv` is the first. */
export const appleScript = (lines: string[], values: string[]): Command => ({
  command: 'osascript',
  args: [...['on run argv', ...lines, 'end run'].flatMap((line) => ['-e', line]), '--', ...values],
});

/** Values reach the script as environment variables, never within its text. */
export const powerShell = (lines: string[], values: Record<string, string>): Command => ({
  command: powerShellPath,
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

/** A path with Chinese characters is only whole in an answer in UTF-8, and that is the console's to choose. */
export const askRegistry = (...question: string[]): Command => ({
  command: 'cmd.exe',
  args: ['/d', '/c', 'chcp', '65001', '>nul', '&', 'reg', 'query', ...question],
});

/** Goes on when we have gone: the plain shell can be detached, and gives PowerShell the console that it needs. */
export function lastingPowerShell(lines: string[], values: Record<string, string>): Command {
  const { command, args, env } = powerShell(lines, values);
  const script = Buffer.from(args.at(-1) ?? '', 'utf16le').toString('base64');
  const options = ['-NoProfile', '-WindowStyle', 'Hidden', '-EncodedCommand', script];
  return { command: 'cmd.exe', args: ['/d', '/c', command, ...options], env };
}
