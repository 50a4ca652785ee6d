import { homedir } from 'node:os';
import { basename, delimiter, dirname, join } from 'node:path';
import { isProgram } from '../../common/processes/is-program.ts';
import type { FileFilter } from '../system.ts';
import type { MessageBox } from '../windows.ts';
import { appleScript, powerShell } from './scripts.ts';
import type { Command } from './start-alone.ts';

/** The programs print the chosen paths or the text of the pressed button, each on a line of its own. */
export interface NativeDialogs {
  folder(question: { title: string; several: boolean }): Command;
  save(question: { title: string; suggested: string; filters: FileFilter[] }): Command;
  ask(box: MessageBox): Command;
  /** Told apart from a dialog that was cancelled. */
  failed(code: number | null, output: string): boolean;
  /** The main button is told by the exit code 0 alone. */
  presetIsSilent: boolean;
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
  folder: ({ title, several }) => ({
    command: 'zenity',
    args: [
      '--file-selection',
      '--directory',
      `--title=${title}`,
      `--filename=${homedir()}/`,
      ...(several ? ['--multiple', '--separator=\n'] : []),
    ],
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
  // The main button answers by the exit code alone, the others by their text.
  ask: (box) => {
    const { kind, title = '', buttons, preset = 0 } = box;
    return {
      command: 'zenity',
      args: [
        `--${kind}`,
        '--no-markup',
        `--title=${title}`,
        `--text=${messageOf(box)}`,
        `--ok-label=${buttons[preset]}`,
        ...buttons.filter((_, index) => index !== preset).map((button) => `--extra-button=${button}`),
      ],
    };
  },
  failed: (code, output) => code !== 0 && (code !== 1 || output.includes('cannot open display')),
  presetIsSilent: true,
};

const kdialog: NativeDialogs = {
  folder: ({ title }) => ({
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
  ask: (box) => {
    const { kind, title = '', buttons } = box;
    const simple = { info: '--msgbox', warning: '--sorry', error: '--error' }[kind];
    const question =
      buttons.length === 1
        ? [simple, messageOf(box)]
        : ['--menu', messageOf(box), ...buttons.flatMap((button) => [button, button])];
    return { command: 'kdialog', args: ['--title', title, ...question] };
  },
  failed: (code, output) => code !== 0 && (code !== 1 || output.includes('could not connect to display')),
  presetIsSilent: true,
};

const appleDialogs: NativeDialogs = {
  folder: ({ title, several }) =>
    appleScript(
      several
        ? [
            'set answer to ""',
            'repeat with one in (choose folder with prompt (item 1 of argv) with multiple selections allowed)',
            'set answer to answer & POSIX path of one & linefeed',
            'end repeat',
            'return answer',
          ]
        : ['return POSIX path of (choose folder with prompt (item 1 of argv))'],
      [title],
    ),
  save: ({ title, suggested }) =>
    appleScript(
      [
        'set place to POSIX file (item 3 of argv)',
        'return POSIX path of (choose file name with prompt (item 1 of argv) default name (item 2 of argv) default location place)',
      ],
      [title, basename(suggested), dirname(suggested)],
    ),
  // The system shows three buttons at most.
  ask: (box) => {
    const { kind, title, text, detail, buttons, preset = 0 } = box;
    const level = { info: 'informational', warning: 'warning', error: 'critical' }[kind];
    return appleScript(
      [
        'set labels to items 4 thru -1 of argv',
        'set main to (item 3 of argv) as integer',
        `set answer to display alert (item 1 of argv) message (item 2 of argv) as ${level} buttons labels default button main`,
        'return button returned of answer',
      ],
      [title ? `${title}\n${text}` : text, detail ?? '', String(preset + 1), ...buttons.slice(0, 3)],
    );
  },
  failed: (code, output) => code !== 0 && !output.includes('(-128)'),
  presetIsSilent: false,
};

// An owner on top of all others keeps the dialog from opening behind the main window.
const forms = [
  'Add-Type -AssemblyName System.Windows.Forms',
  '[Windows.Forms.Application]::EnableVisualStyles()',
  '$owner = New-Object Windows.Forms.Form -Property @{ TopMost = $true }',
];
const windowsDialogs: NativeDialogs = {
  folder: ({ title }) =>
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
  // The system's own message box has fixed button texts.
  ask: (box) => {
    const { title = '', buttons, preset = 0 } = box;
    return powerShell(
      [
        ...forms,
        '$owner.Text = $env:DIALOG_TITLE',
        "$owner.AutoSize = $true; $owner.StartPosition = 'CenterScreen'; $owner.FormBorderStyle = 'FixedDialog'",
        '$rows = New-Object Windows.Forms.FlowLayoutPanel -Property @{ AutoSize = $true; FlowDirection = "TopDown"; Padding = 16 }',
        '$rows.Controls.Add((New-Object Windows.Forms.Label -Property @{ AutoSize = $true; MaximumSize = "480,0"; UseMnemonic = $false; Text = $env:DIALOG_TEXT }))',
        '$row = New-Object Windows.Forms.FlowLayoutPanel -Property @{ AutoSize = $true }',
        '$script:pressed = $null',
        '$env:DIALOG_BUTTONS.Split("`n") | ForEach-Object { $button = New-Object Windows.Forms.Button -Property @{ AutoSize = $true; UseMnemonic = $false; Text = $_ }; $button.Add_Click({ $script:pressed = $this.Text; $owner.Close() }); $row.Controls.Add($button) }',
        '$rows.Controls.Add($row); $owner.Controls.Add($rows)',
        '$owner.AcceptButton = $row.Controls[[int]$env:DIALOG_PRESET]',
        '[void]$owner.ShowDialog()',
        '$script:pressed',
      ],
      {
        DIALOG_TITLE: title,
        DIALOG_TEXT: messageOf(box),
        DIALOG_BUTTONS: buttons.join('\n'),
        DIALOG_PRESET: String(preset),
      },
    );
  },
  failed: (code) => code !== 0,
  presetIsSilent: false,
};
