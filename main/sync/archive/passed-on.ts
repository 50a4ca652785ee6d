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

const fileOf = (dir: string) => join(dir, '.velmora', 'sync-passed-on.tar.gz');

/** In place of those of the last copy. */
export async function keepToPassOn(dir: string, files: readonly ArchiveEntry[]): Promise<void> {
  if (files.length === 0) await rm(fileOf(dir), { force: true });
  else await replaceFile(fileOf(dir), await packTarGz(files), { mode: 0o600 });
}

/** An `own` file comes first, also where only one of the two is a folder. */
export async function filesToPassOn(dir: string, own: readonly { path: string }[]): Promise<ArchiveEntry[]> {
  if (!(await pathExists(fileOf(dir)))) return [];
  const others = await unpackTarGz(await readFile(fileOf(dir)), cloudArchiveLimit);
  const keptHere = await readIgnoreLines(dir);
  const paths = new Set(own.map(({ path }) => path));
  const clashes = (path: string) =>
    own.some((file) => file.path.startsWith(`${path}/`) || path.startsWith(`${file.path}/`));
  return others.filter(({ path }) => !paths.has(path) && !isIgnoredBy(keptHere, path) && !clashes(path));
}
