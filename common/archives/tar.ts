import { copyFile, mkdir, stat } from 'node:fs/promises';
import { dirname } from 'node:path';
import type { ReadEntry } from 'tar';
import { ArchiveError, makeUnpackMeter, type Unpacked, type UnpackOptions, unpackedPath } from './unpack.ts';

const contents = new Set(['File', 'OldFile', 'ContiguousFile', 'Directory', 'GNUDumpDir']);

/** Unpacks a tar file, compressed or not, into a folder that is there. */
export async function untar(
  archive: string,
  folder: string,
  { include = () => true, ...limits }: UnpackOptions,
): Promise<Unpacked> {
  const meter = makeUnpackMeter(limits);
  const links: string[] = [];
  const hardLinks: { path: string; original: string }[] = [];
  const filter = (path: string, { type, size, linkpath = '' }: ReadEntry) => {
    if (!include(path, size)) return false;
    if (type === 'SymbolicLink') links.push(path);
    if (type === 'Link') hardLinks.push({ path, original: linkpath });
    return contents.has(type);
  };
  const onEntry = ({ path, size }: ReadEntry) => {
    if (path !== '.' && path !== './') unpackedPath(folder, path);
    meter(size);
  };
  const { extract } = await import('tar');
  try {
    await extract({ file: archive, cwd: folder, filter, onEntry, strict: true, preserveOwner: false });
  } catch (error) {
    const isFaulty = error instanceof Error && 'tarCode' in error;
    throw isFaulty ? new ArchiveError('damaged', error.message, error) : error;
  }
  for (const { path, original } of hardLinks) {
    const copied = await copyUnpacked(unpackedPath(folder, original), unpackedPath(folder, path), meter);
    if (!copied) links.push(path);
  }
  return { links };
}

/** A hard link is a second name of a file, and becomes a copy. False when that file has stayed packed. */
async function copyUnpacked(original: string, copy: string, meter: (size: number) => void): Promise<boolean> {
  const found = await stat(original).catch(() => undefined);
  if (!found?.isFile()) return false;
  meter(found.size);
  await mkdir(dirname(copy), { recursive: true });
  await copyFile(original, copy);
  return true;
}
