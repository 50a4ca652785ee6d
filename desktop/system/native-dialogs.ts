import { homedir } from 'node:os';
import { basename, delimiter, dirname, join } from 'node:path';
import { isProgram } from '../../common/processes/is-program.ts';
import type { FileFilter } from '../system.ts';
import type { MessageBox } from '../windows.ts';
import { appleScript, powerShell } from './scripts.ts';
import type { Command } from './start-alone.ts';

/** The programs print the chosen paths, each on a line of its own. */
export interface NativeDialogs {
  folder(title: string): Command;
  save(question: { title: string; suggested: string; filters: FileFilter[] }): Command;
  tell(message: MessageBox): Command;
  /** Told apart from a dialog that was cancelled. */
  failed(code: number | null, output: string): boolean;
}

const noProgram = () => new Error('There is no program to show dialogs with: install zenity or kdialog');

export function nativeDialogs(platform = process.platform, none = noProgram): NativeDialogs {
  if (platform === 'darwin') return appleDialogs;
  if (platform === 'win32') return windowsDialogs;
  if (isOnPath('zenity')) return zenity;
  if (isOnPath('kdialog')) return kdialog;
  throw none();
}

const isOnPath = (program: string) =>
  (process.env.PATH ?? '').split(delimiter).some((folder) => isProgram(join(folder, program)));

const messageOf = ({ text, detail }: MessageBox) => (detail ? `${text}\n\n${detail}` : text);
const patternsOf = ({ extensions }: FileFilter) =>
  extensions.flatMap((one) => [...new Set([`*.${one.toLowerCase()}`, `*.${one.toUpperCase()}`])]).join(' ');

const zenity: NativeDialogs = {
  folder: (title) => ({
    command: 'zenity',
    args: ['--file-selection', '--directory', `--title=${title}`, `--filename=${homedir()}/`],
  }),
  save: ({ title, suggested, filters }) => ({
    command: 'zenity',
    args: [
      '--file-selection',
      '--save',
      '--confirm-overwrite',
      `--title=${title}`,
      `--filename=${suggested}`,
      ...filters.map((filter) => `--file-filter=${filter.name} | ${patternsOf(filter)}`),
    ],
  }),
  tell: (message) => ({
    command: 'zenity',
    args: [
      `--${message.kind}`,
      '--no-markup',
      `--title=${message.title ?? ''}`,
      `--text=${messageOf(message)}`,
    ],
  }),
  failed: (code, output) => code !== 0 && (code !== 1 || output.includes('cannot open display')),
};

const kdialog: NativeDialogs = {
  folder: (title) => ({
    command: 'kdialog',
    args: ['--title', title, '--getexistingdirectory', homedir()],
  }),
  save: ({ title, suggested, filters }) => ({
    command: 'kdialog',
    args: [
      ...['--title', title, '--getsavefilename', suggested],
      filters.map((filter) => `${filter.name} (${patternsOf(filter)})`).join(' | '),
    ],
  }),
  tell: (message) => ({
    command: 'kdialog',
    args: ['--title', message.title ?? '', '--msgbox', messageOf(message)],
  }),
  failed: (code, output) => code !== 0 && (code !== 1 || output.includes('could not connect to display')),
};

const appleDialogs: NativeDialogs = {
  folder: (title) =>
    appleScript(['return POSIX path of (choose folder with prompt (item 1 of argv))'], [title]),
  save: ({ title, suggested }) =>
    appleScript(
      [
        'set place to POSIX file (item 3 of argv)',
        'return POSIX path of (choose file name with prompt (item 1 of argv) default name (item 2 of argv) default location place)',
      ],
      [title, basename(suggested), dirname(suggested)],
    ),
  tell: ({ title, text, detail = '' }) =>
    appleScript(
      ['display alert (item 1 of argv) message (item 2 of argv)'],
      [title ? `${title}\n${text}` : text, detail],
    ),
  failed: (code, output) => code !== 0 && !output.includes('(-128)'),
};

// An owner on top of all others keeps the dialog from opening behind the main window.
const forms = [
  'Add-Type -AssemblyName System.Windows.Forms',
  '[Windows.Forms.Application]::EnableVisualStyles()',
  '$owner = New-Object Windows.Forms.Form -Property @{ TopMost = $true }',
];
const windowsDialogs: NativeDialogs = {
  folder: (title) =>
    powerShell(
      [
        ...forms,
        '$dialog = New-Object Windows.Forms.FolderBrowserDialog',
        '$dialog.Description = $env:DIALOG_TITLE',
        "if ($dialog.ShowDialog($owner) -eq 'OK') { $dialog.SelectedPath }",
      ],
      { DIALOG_TITLE: title },
    ),
  save: ({ title, suggested, filters }) =>
    powerShell(
      [
        ...forms,
        '$dialog = New-Object Windows.Forms.SaveFileDialog',
        '$dialog.Title = $env:DIALOG_TITLE',
        '$dialog.InitialDirectory = $env:DIALOG_FOLDER',
        '$dialog.FileName = $env:DIALOG_NAME',
        '$dialog.Filter = $env:DIALOG_FILTER',
        "if ($dialog.ShowDialog($owner) -eq 'OK') { $dialog.FileName }",
      ],
      {
        DIALOG_TITLE: title,
        DIALOG_FOLDER: dirname(suggested),
        DIALOG_NAME: basename(suggested),
        DIALOG_FILTER: filters
          .map(({ name, extensions }) => `${name}|${extensions.map((one) => `*.${one}`).join(';')}`)
          .join('|'),
      },
    ),
  tell: (message) =>
    powerShell(
      [...forms, '[void][Windows.Forms.MessageBox]::Show($owner, $env:DIALOG_TEXT, $env:DIALOG_TITLE)'],
      { DIALOG_TEXT: messageOf(message), DIALOG_TITLE: message.title ?? '' },
    ),
  failed: (code) => code !== 0,
};
