/**
 * A file of the product that has no place here, because an ignored one has its name or this computer can't have
 * it, still goes up with each upload: the other computers would take it for deleted.
 */
import { readFile, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { pathExists } from '../../../common/files/walk-files.ts';
import { replaceFile } from '../../../common/files/writing/replace-file.ts';
import { isIgnoredBy, readIgnoreLines } from '../../archive/ignore-lines.ts';
import { type ArchiveEntry, cloudArchiveLimit, packTarGz, unpackTarGz } from '../../archive/tar-gz.ts';

type Files = readonly ArchiveEntry[];
type Own = readonly Pick<ArchiveEntry, 'path'>[];

const fileOf = (dir: string) => join(dir, '.velmora', 'sync-passed-on.tar.gz');

/** Keeps what has arrived and isn't among this computer's `own` files now. */
export async function keepToPassOn(
  dir: string,
  { files, leftOut }: Record<'files' | 'leftOut', Files>,
  own: Own,
): Promise<void> {
  const missing = await missingIn(dir, own, [...files, ...leftOut]);
  if (missing.length === 0) await rm(fileOf(dir), { force: true });
  else await replaceFile(fileOf(dir), await packTarGz(missing), { mode: 0o600 });
}

export async function filesToPassOn(dir: string, own: Own): Promise<ArchiveEntry[]> {
  if (!(await pathExists(fileOf(dir)))) return [];
  return missingIn(dir, own, await unpackTarGz(await readFile(fileOf(dir)), cloudArchiveLimit));
}

/** An own file comes first, also where only one of the two is a folder. */
async function missingIn(dir: string, own: Own, others: Files): Promise<ArchiveEntry[]> {
  const keptHere = await readIgnoreLines(dir);
  const paths = new Set(own.map(({ path }) => path));
  const clashes = (path: string) =>
    own.some((file) => file.path.startsWith(`${path}/`) || path.startsWith(`${file.path}/`));
  return others.filter(({ path }) => !paths.has(path) && !isIgnoredBy(keptHere, path) && !clashes(path));
}
