import { runProgram } from '../../common/run-program.ts';

export interface ClipboardCommand {
  command: string;
  args: string[];
}

/** The path stays an argument of its own: as part of the script it could change what the script does. */
export function clipboardFileCommand(
  file: string,
  platform: NodeJS.Platform = process.platform,
): ClipboardCommand {
  if (platform === 'darwin') {
    const script = ['on run argv', 'set the clipboard to (POSIX file (item 1 of argv))', 'end run'];
    return { command: 'osascript', args: [...script.flatMap((line) => ['-e', line]), file] };
  }
  if (platform === 'win32') {
    const script = 'Set-Clipboard -LiteralPath $args[0]';
    return { command: 'powershell.exe', args: ['-NoProfile', '-NonInteractive', '-Command', script, file] };
  }
  throw new Error('UNSUPPORTED_PLATFORM');
}

/** Puts the file itself on the clipboard, ready to be pasted into a folder or a chat. */
export async function copyFileToClipboard(file: string): Promise<void> {
  const { command, args } = clipboardFileCommand(file);
  const { code, ended, output } = await runProgram(command, args, { timeoutMs: 15_000 });
  if (code !== 0) throw new Error(`The file could not be copied (${ended ?? code}): ${output}`);
}
