import { realpath } from 'node:fs/promises';
import { isAbsolute, relative, resolve, sep } from 'node:path';
import { pathInside } from '../../../common/files/path-inside.ts';

export const allowedCommands: readonly string[] = ['pnpm', 'npm', 'npx', 'node', 'git', 'ls', 'cat', 'tsc'];

export function assertAllowedCommand(command: string): void {
  if (!allowedCommands.includes(command)) throw new Error(`command not allowed: ${command}`);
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

/** The versions, and all of Tova's own state but the agent's notes and attachments: no version could bring these back. */
const keptByTova = /^\.git(\/|$)|^\.velmora(?!\/((tasks|decisions)\.md$|brief\.json$|uploads\/))(\/|$)/i;

/** For a path relative to the project. */
export const isKeptByTova = (path: string): boolean => keptByTova.test(path.replaceAll(sep, '/'));

export async function assertWritable(projectDir: string, realPath: string): Promise<void> {
  const way = relative(await realpath(projectDir), realPath).replaceAll(sep, '/');
  if (isKeptByTova(way)) throw new Error(`path is kept by Tova and can't be written: ${way}`);
}
