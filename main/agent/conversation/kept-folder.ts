import { basename, dirname, join } from 'node:path';

/**
 * Beside the projects lies a second copy of what no version holds, while a command of the agent runs: what empties a
 * project's folder, or deletes its `.git`, leaves this one.
 */
export const keptIn = (root: string): string => join(root, '.kept');
export const keptOf = (projectDir: string): string => join(keptIn(dirname(projectDir)), basename(projectDir));
