import type { Clipboard } from '../system.ts';
import type { Windows } from '../windows.ts';
import { runCommand } from './run-command.ts';
import { appleScript, powerShell } from './scripts.ts';
import type { Command } from './start-alone.ts';

export const makeClipboard = (windows: Windows): Clipboard => ({
  writeText: (text) => windows.services.writeClipboard(text),
  writeFile: async (path) => {
    const copying = clipboardFileCommand(path, process.platform);
    const { code, output } = await runCommand(copying, 15_000);
    if (code !== 0) throw new Error(output || `${copying.command} ended with ${code}`);
  },
});

export function clipboardFileCommand(path: string, platform: NodeJS.Platform): Command {
  if (platform === 'darwin')
    return appleScript(['set the clipboard to (POSIX file (item 1 of argv))'], [path]);
  if (platform === 'win32') {
    return powerShell(['Set-Clipboard -LiteralPath $env:FILE_TO_COPY'], { FILE_TO_COPY: path });
  }
  throw new Error('UNSUPPORTED_PLATFORM');
}
