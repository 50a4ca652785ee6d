import { extract, type ReadEntry } from 'tar';
import { ArchiveError, makeUnpackMeter, type Unpacked, type UnpackOptions, unpackedPath } from './unpack.ts';

const links = new Set(['Link', 'SymbolicLink']);
const contents = new Set(['File', 'OldFile', 'ContiguousFile', 'Directory', 'GNUDumpDir']);

/** Unpacks a tar file, compressed or not, into a folder that is there. */
export async function untar(
  archive: string,
  folder: string,
  { include = () => true, ...limits }: UnpackOptions,
): Promise<Unpacked> {
  const meter = makeUnpackMeter(limits);
  const passedOver: string[] = [];
  const filter = (path: string, { type }: ReadEntry) => {
    if (!include(path)) return false;
    if (links.has(type)) passedOver.push(path);
    return contents.has(type);
  };
  const onEntry = ({ path, size }: ReadEntry) => {
    if (path !== '.' && path !== './') unpackedPath(folder, path);
    meter(size);
  };
  try {
    await extract({ file: archive, cwd: folder, filter, onEntry, strict: true, preserveOwner: false });
  } catch (error) {
    const isFaulty = error instanceof Error && 'tarCode' in error;
    throw isFaulty ? new ArchiveError('damaged', error.message, error) : error;
  }
  return { links: passedOver };
}
