import { constants, copyFile } from 'node:fs/promises';
import { join, parse } from 'node:path';
import { errorCode } from '../../../common/files/writing/replace-file.ts';

/** Replaces nothing: a name that is taken gets a number. Answers the path of the copy. */
export async function copyToUserFolder(file: string, folder: string): Promise<string> {
  const { base, name, ext } = parse(file);
  for (let number = 1; number <= 99; number++) {
    const copy = join(folder, number === 1 ? base : `${name} (${number})${ext}`);
    try {
      await copyFile(file, copy, constants.COPYFILE_EXCL);
      return copy;
    } catch (error) {
      if (errorCode(error) !== 'EEXIST') throw error;
    }
  }
  throw new Error('too many files with the same name');
}
