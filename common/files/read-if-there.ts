import { readFile } from 'node:fs/promises';
import { errorCode } from './writing/replace-file.ts';

/**
 * Nothing is there, or only a link that leads nowhere. What fails in any other way is there, and mustn't pass for
 * deleted.
 */
export const saysGone = (error: unknown): boolean =>
  ['ENOENT', 'ENOTDIR', 'ELOOP'].includes(errorCode(error) ?? '');

/** The text of a file that may be missing. One that is there and can't be read is a failure. */
export async function readIfThere(path: string): Promise<string | undefined> {
  try {
    return await readFile(path, 'utf8');
  } catch (error) {
    if (saysGone(error)) return undefined;
    throw error;
  }
}
