import { runProgram } from '../../common/run-program.ts';
import type { Clipboard } from '../system.ts';
import type { Windows } from '../windows.ts';
import { appleScript, powerShell } from './scripts.ts';
import type { Command } from './start-alone.ts';

export const makeClipboard = (windows: Windows): Clipboard => ({
  writeText: (text) => windows.services.writeClipboard(text),
  writeFile: async (path) => {
    const copying = fileToClipboard(path, process.platform);
    if (!copying) throw new Error('UNSUPPORTED_PLATFORM');
    const { command, args, env } = copying;
    const options = { env: { ...process.env, ...env }, timeoutMs: 15_000 };
    const { code, output } = await runProgram(command, args, options);
    if (code !== 0) throw new Error(output || `${command} ended with ${code}`);
  },
});

export function fileToClipboard(path: string, platform: NodeJS.Platform): Command | undefined {
  if (platform === 'darwin')
    return appleScript(['set the clipboard to (POSIX file (item 1 of argv))'], [path]);
  if (platform === 'win32') {
    return powerShell(['Set-Clipboard -LiteralPath $env:FILE_TO_COPY'], { FILE_TO_COPY: path });
  }
  return undefined;
}
