import { runProgram } from '../../common/run-program.ts';

export interface ClipboardCommand {
  command: string;
  args: string[];
  env?: Record<string, string>;
}

/** The path stays out of the script: as a part of it, it could change what the script does. */
export function clipboardFileCommand(
  file: string,
  platform: NodeJS.Platform = process.platform,
): ClipboardCommand {
  if (platform === 'darwin') {
    const script = ['on run argv', 'set the clipboard to (POSIX file (item 1 of argv))', 'end run'];
    return { command: 'osascript', args: [...script.flatMap((line) => ['-e', line]), file] };
  }
  if (platform === 'win32') {
    // PowerShell takes every argument behind the script for more of the script.
    const script = 'Set-Clipboard -LiteralPath $env:TOVA_FILE';
    const args = ['-NoProfile', '-NonInteractive', '-Command', script];
    return { command: 'powershell.exe', args, env: { TOVA_FILE: file } };
  }
  throw new Error('UNSUPPORTED_PLATFORM');
}

/** Puts the file itself on the clipboard, ready to be pasted into a folder or a chat. */
export async function copyFileToClipboard(file: string): Promise<void> {
  const { command, args, env } = clipboardFileCommand(file);
  const { code, ended, output } = await runProgram(command, args, {
    env: { ...process.env, ...env },
    timeoutMs: 15_000,
  });
  if (code !== 0) throw new Error(`The file could not be copied (${ended ?? code}): ${output}`);
}
