import { mkdir, readFile, rm } from 'node:fs/promises';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { replaceFile } from '../../common/files/writing/replace-file.ts';
import { runProgram } from '../../common/processes/run-program.ts';
import { runCommand } from '../system/run-command.ts';
import { askRegistry } from '../system/scripts.ts';
import { settingsFolder } from './folders.ts';

interface SchemeEntry {
  name: string;
  scheme: string;
  /** A program and its arguments; the address is added as the last one. */
  command: string[];
}

/** Has the system hand addresses such as `scheme://…` to us. Writes nothing when that is so already. */
export async function registerScheme(entry: SchemeEntry): Promise<void> {
  if (process.platform === 'darwin') return registerApplet(entry);
  if (process.platform === 'win32') return registerInRegistry(entry);
  return registerDesktopEntry(entry);
}

async function registerDesktopEntry(entry: SchemeEntry): Promise<void> {
  const { XDG_DATA_HOME } = process.env;
  const folder = join(XDG_DATA_HOME || join(homedir(), '.local', 'share'), 'applications');
  const file = `${entry.name.toLowerCase()}-${entry.scheme}.desktop`;
  const text = desktopEntry(entry);
  if ((await textOf(join(folder, file))) !== text) await replaceFile(join(folder, file), text);

  const type = `x-scheme-handler/${entry.scheme}`;
  const settings = settingsFolder(homedir());
  const choices = await textOf(join(settings, 'mimeapps.list'));
  if (choices?.split('\n').some((line) => line.startsWith(`${type}=`))) return;
  await mkdir(settings, { recursive: true });
  await run('xdg-mime', ['default', file, type]);
}

export const desktopEntry = ({ name, scheme, command }: SchemeEntry) =>
  `[Desktop Entry]
Type=Application
Name=${name}
Exec=${command.map(execArgument).join(' ')} %u
MimeType=x-scheme-handler/${scheme};
NoDisplay=true
Terminal=false
`;

/**
 * Quoted only where it must be: outside the big desktops `xdg-open` reads the line itself and knows no quotes.
 * Backslashes are escaped once for the quotes and once for the file.
 */
function execArgument(text: string): string {
  const plain = text.replaceAll('%', '%%');
  if (/^[\w@%+=:,./-]+$/.test(plain)) return plain;
  return `"${plain.replace(/["`$\\]/g, '\\$&').replaceAll('\\', '\\\\')}"`;
}

async function registerInRegistry(entry: SchemeEntry): Promise<void> {
  const [query, ...additions] = registryCommands(entry);
  const known = await runCommand(query);
  if (known.code === 0 && known.output.includes(query.expected)) return;
  for (const { args } of additions) await run('reg', args);
}

/** First the question whether all is as it should be, then what to add if not. */
export function registryCommands({ name, scheme, command }: SchemeEntry) {
  const key = `HKCU\\Software\\Classes\\${scheme}`;
  const expected = [...command, '%1'].map((part) => `"${part}"`).join(' ');
  const add = (...args: string[]) => ({ args: ['add', ...args, '/f'] });
  return [
    { ...askRegistry(`${key}\\shell\\open\\command`, '/ve'), expected },
    add(key, '/ve', '/d', `URL:${name}`),
    add(key, '/v', 'URL Protocol', '/d', ''),
    add(`${key}\\shell\\open\\command`, '/ve', '/d', expected),
  ] as const;
}

/** macOS hands an address to a bundle as an event, never as an argument. An applet takes it and starts us with it. */
async function registerApplet(entry: SchemeEntry): Promise<void> {
  const folder = join(settingsFolder(homedir()), entry.name);
  const applet = join(folder, `${entry.name} Link.app`);
  const madeFor = join(folder, 'link-command.json');
  const command = JSON.stringify(entry.command);
  if ((await textOf(madeFor)) === command && (await textOf(infoListOf(applet)))) return;
  await rm(applet, { recursive: true, force: true });
  await mkdir(folder, { recursive: true });
  for (const [program, ...args] of appletCommands(entry, applet)) {
    const done = run(program, args);
    // Macs without Apple's tools may not sign; the link mostly works all the same.
    await (program === 'codesign'
      ? done.catch((error: Error) => console.warn(`[links] ${error.message}`))
      : done);
  }
  await replaceFile(madeFor, command);
}

const infoListOf = (applet: string) => join(applet, 'Contents', 'Info.plist');

const registerProgram =
  '/System/Library/Frameworks/CoreServices.framework/Frameworks/LaunchServices.framework/Support/lsregister';

export function appletCommands(
  { name, scheme, command }: SchemeEntry,
  applet: string,
): [string, ...string[]][] {
  const words = [...command.map((part) => `"${part.replace(/["\\]/g, '\\$&')}"`), 'theAddress'];
  const line = words.map((word) => `quoted form of ${word}`).join(' & " " & ');
  const script = [
    'on open location theAddress',
    `do shell script ${line} & " >/dev/null 2>&1 &"`,
    'end open location',
  ];
  const set = (key: string, ...value: string[]) => ['-replace', key, ...value, infoListOf(applet)];
  const types = [{ CFBundleURLName: name, CFBundleURLSchemes: [scheme] }];
  return [
    ['osacompile', '-o', applet, ...script.flatMap((part) => ['-e', part])],
    ['plutil', ...set('CFBundleIdentifier', '-string', `com.${scheme}.${name.toLowerCase()}.link`)],
    ['plutil', ...set('CFBundleURLTypes', '-json', JSON.stringify(types))],
    ['plutil', ...set('LSUIElement', '-bool', 'YES')],
    // The changed list has broken the signature that it was made with.
    ['codesign', '--force', '--sign', '-', applet],
    [registerProgram, '-f', applet],
  ];
}

async function run(command: string, args: string[]): Promise<void> {
  const { code, output } = await runProgram(command, args, { timeoutMs: 15_000 });
  if (code !== 0) throw new Error(`${command} ${args[0]} failed: ${output || `exit code ${code}`}`);
}

const textOf = (path: string) => readFile(path, 'utf8').catch(() => undefined);
