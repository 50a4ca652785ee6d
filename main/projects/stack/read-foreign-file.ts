import { readFileSync, statSync } from 'node:fs';
import { readFile, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { patiently, patientlyNow } from '../../../common/files/writing/replace-file.ts';

const largest = 32 * 1024 * 1024;

/** Without the mark that some Windows programs put first, on which the readers of JSON fail. */
export const textOf = (bytes: Uint8Array): string => new TextDecoder().decode(bytes);

/** Empty for what is missing or can't be read, and for what might never end: a pipe, a device, a huge file. */
export async function readForeignFile(...parts: string[]): Promise<string> {
  const path = join(...parts);
  const found = await stat(path).catch(() => undefined);
  return found?.isFile() && found.size <= largest
    ? patiently(() => readFile(path)).then(textOf, () => '')
    : '';
}

/** The same for who can't wait. */
export function readForeignFileNow(path: string): string {
  try {
    const found = statSync(path);
    return found.isFile() && found.size <= largest ? textOf(patientlyNow(() => readFileSync(path))) : '';
  } catch {
    return '';
  }
}
