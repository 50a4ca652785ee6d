import { realpath } from 'node:fs/promises';
import { isAbsolute, relative, resolve, sep } from 'node:path';
import { pathInside } from '../../../common/files/path-inside.ts';
import { isAgentsOwn, isKeptByTova } from '../../files/project-path.ts';

/** Windows has no programs of these names. */
const unixCommands = process.platform === 'win32' ? [] : ['ls', 'cat'];
export const allowedCommands: readonly string[] = [
  ...['pnpm', 'npm', 'npx', 'node', 'git'],
  ...unixCommands,
  'tsc',
];

export function assertAllowedCommand(command: string): void {
  if (allowedCommands.includes(command)) return;
  const [program = ''] = command.trim().split(/\s/);
  const way = allowedCommands.includes(program)
    ? ` (give only ${program} as command, and the rest as args)`
    : '';
  throw new Error(`command not allowed: ${command}${way}`);
}

/** The absolute path of what the model names; fails when it, or a link on the way, leads out of the project. */
export async function resolveInProject(projectDir: string, path: string): Promise<string> {
  const target = resolve(projectDir, path);
  const way = relative(resolve(projectDir), target);
  if (way === '') return target;
  const sneaksIntoPackages = way.split(sep)[0] === 'node_modules' && path.includes('..');
  const escapes = way.startsWith('..') || isAbsolute(way) || sneaksIntoPackages;
  if (escapes || !(await pathInside(projectDir, path))) throw new Error(`path escapes project: ${path}`);
  return target;
}

/** For a path relative to the project. */
export const isClosedToAgent = (path: string): boolean => isKeptByTova(path) && !isAgentsOwn(path);

export async function assertWritable(projectDir: string, realPath: string): Promise<void> {
  const way = relative(await realpath(projectDir), realPath).replaceAll(sep, '/');
  if (isClosedToAgent(way)) throw new Error(`path is kept by Tova and can't be written: ${way}`);
}
