import { saysGone } from '../../common/files/read-if-there.ts';
import { patiently } from '../../common/files/writing/replace-file.ts';
import { closedFileError } from '../operations/errors.ts';

/**
 * For whoever takes a project's files elsewhere: nothing for one that is gone. Left out for any other reason, it would
 * count as deleted, so the person hears which file it is, by its name in the project.
 */
export async function readForCopy<T>(name: string, read: () => T | Promise<T>): Promise<T | undefined> {
  try {
    return await patiently(read);
  } catch (error) {
    if (saysGone(error)) return undefined;
    throw closedFileError(name, error);
  }
}
