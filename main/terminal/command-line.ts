export interface CommandOptions {
  /** May be read, but not edited. */
  addDir?: string;
  first?: string;
  resume?: boolean;
  mode?: string;
}

const permissionModes = new Map([
  ['edits', 'acceptEdits'],
  ['all', 'bypassPermissions'],
]);

/**
 * One word for the shell. The line is typed into a terminal, where a control character is a key that works inside
 * quotes too, so only the line break stays.
 */
const shellQuote = (value: string): string =>
  `'${value.replace(/(?!\n)\p{Cc}/gu, ' ').replaceAll("'", "'\\''")}'`;

export function claudeCommandLine(folder: string, prompt: string, options: CommandOptions): string {
  const { addDir, first, resume, mode = 'ask' } = options;
  const permissions = permissionModes.get(mode);
  const readOnly = JSON.stringify({ permissions: { deny: [`Edit(/${addDir}/**)`] } });
  const words = [
    `cd ${shellQuote(folder)} && claude`,
    resume && '--continue',
    permissions && `--permission-mode ${permissions}`,
    addDir && `--settings ${shellQuote(readOnly)}`,
    `--append-system-prompt ${shellQuote(prompt)}`,
    first && shellQuote(first),
    // Last, since it takes every word behind it for another folder.
    addDir && `--add-dir ${shellQuote(addDir)}`,
  ];
  return words.filter(Boolean).join(' ');
}
