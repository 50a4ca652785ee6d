import { mkdir, readFile } from 'node:fs/promises';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { replaceFile } from '../../common/files/replace-file.ts';
import { runProgram } from '../../common/processes/run-program.ts';
import { settingsFolder } from './folders.ts';

interface SchemeEntry {
  name: string;
  scheme: string;
  /** A program and its arguments; the address is added as the last one. */
  command: string[];
}

/** Has the system hand addresses such as `scheme://…` to us. Writes nothing when that is so already. */
export async function registerScheme(entry: SchemeEntry): Promise<void> {
  // On macOS only an application bundle can own a scheme: its Info.plist names it, and the system finds it there.
  if (process.platform === 'darwin') return;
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
  const known = await runProgram('reg', query.args);
  if (known.code === 0 && known.output.includes(query.expected)) return;
  for (const { args } of additions) await run('reg', args);
}

/** First the question whether all is as it should be, then what to add if not. */
export function registryCommands({ name, scheme, command }: SchemeEntry) {
  const key = `HKCU\\Software\\Classes\\${scheme}`;
  const expected = [...command, '%1'].map((part) => `"${part}"`).join(' ');
  const add = (...args: string[]) => ({ args: ['add', ...args, '/f'] });
  return [
    { args: ['query', `${key}\\shell\\open\\command`, '/ve'], expected },
    add(key, '/ve', '/d', `URL:${name}`),
    add(key, '/v', 'URL Protocol', '/d', ''),
    add(`${key}\\shell\\open\\command`, '/ve', '/d', expected),
  ] as const;
}

async function run(command: string, args: string[]): Promise<void> {
  const { code, output } = await runProgram(command, args, { timeoutMs: 15_000 });
  if (code !== 0) throw new Error(`${command} ${args[0]} failed: ${output || `exit code ${code}`}`);
}

const textOf = (path: string) => readFile(path, 'utf8').catch(() => undefined);
