import { execFileSync } from 'node:child_process';
import { readFileSync } from 'node:fs';
import { homedir } from 'node:os';
import { dirname, isAbsolute, join, resolve } from 'node:path';
import { askRegistry } from '../system/scripts.ts';

export interface Folders {
  userData: string;
  /** The application's own files: the checkout in development. */
  program: string;
  /** What a packaged build carries beside the program; the same folder in development. */
  resources: string;
  home: string;
  desktop: string;
  downloads: string;
}

export function findFolders(options: { name: string; packaged: boolean; userData?: string }): Folders {
  const home = homedir();
  const program = resolve(import.meta.dirname, '../..');
  return {
    userData: options.userData ? resolve(options.userData) : join(settingsFolder(home), options.name),
    program,
    resources: options.packaged ? dirname(program) : program,
    home,
    ...userFolders(home),
  };
}

/** Where programs keep their settings. */
export function settingsFolder(home: string): string {
  const { APPDATA, XDG_CONFIG_HOME } = process.env;
  switch (process.platform) {
    case 'darwin':
      return join(home, 'Library', 'Application Support');
    case 'win32':
      return APPDATA || join(home, 'AppData', 'Roaming');
    default:
      return XDG_CONFIG_HOME && isAbsolute(XDG_CONFIG_HOME) ? XDG_CONFIG_HOME : join(home, '.config');
  }
}

/** Users may have moved these: on Linux by a file of settings, on Windows in the registry (as OneDrive does). */
function userFolders(home: string): Pick<Folders, 'desktop' | 'downloads'> {
  const usual = { desktop: join(home, 'Desktop'), downloads: join(home, 'Downloads') };
  try {
    if (process.platform === 'win32') {
      const key = 'HKCU\\Software\\Microsoft\\Windows\\CurrentVersion\\Explorer\\User Shell Folders';
      const { command, args } = askRegistry(key);
      const answer = execFileSync(command, args, { encoding: 'utf8', windowsHide: true });
      return { ...usual, ...foldersFromRegistry(answer, process.env) };
    }
    if (process.platform === 'linux') {
      const file = join(settingsFolder(home), 'user-dirs.dirs');
      return { ...usual, ...foldersFromUserDirs(readFileSync(file, 'utf8'), home) };
    }
  } catch {
    // No settings: the usual folders.
  }
  return usual;
}

/** Lines such as `XDG_DESKTOP_DIR="$HOME/Schreibtisch"`. */
export function foldersFromUserDirs(text: string, home: string): Partial<Folders> {
  const folder = (name: string) => {
    const value = text.match(new RegExp(`^\\s*XDG_${name}_DIR="(.+)"`, 'm'))?.[1];
    const path = value?.replace(/^\$HOME(?=\/|$)/, home).replace(/\\(.)/g, '$1');
    return path && isAbsolute(path) ? path : undefined;
  };
  return withoutGaps({ desktop: folder('DESKTOP'), downloads: folder('DOWNLOAD') });
}

/** Lines such as `    Desktop    REG_EXPAND_SZ    %USERPROFILE%\OneDrive\Desktop`. */
export function foldersFromRegistry(text: string, env: NodeJS.ProcessEnv): Partial<Folders> {
  const values = new Map(
    [...text.matchAll(/^\s+(\S.*?)\s+REG_(?:EXPAND_)?SZ\s+(.+?)\s*$/gm)].map(([, name, value]) => [
      name,
      value?.replace(/%([^%]+)%/g, (all, variable: string) => env[variable] ?? all),
    ]),
  );
  const downloads = '{374DE290-123F-4565-9164-39C4925E467B}';
  return withoutGaps({ desktop: values.get('Desktop'), downloads: values.get(downloads) });
}

const withoutGaps = (folders: Partial<Folders>): Partial<Folders> =>
  Object.fromEntries(Object.entries(folders).filter(([, path]) => path !== undefined));
