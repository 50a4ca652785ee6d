import { resolve } from 'node:path';
import { isBelow } from '../files/path-inside.ts';

/** What an archive from somewhere may unpack to. */
export interface UnpackLimits {
  maxBytes: number;
  maxFiles: number;
}

export interface UnpackOptions extends UnpackLimits {
  /** Files for which it answers false stay packed. */
  include?(path: string, size: number): boolean;
}

export interface Unpacked {
  /** Links are never made: they could lead out of the folder. */
  links: string[];
}

export type ArchiveFault = 'damaged' | 'unsafe' | 'unsupported' | 'too-big' | 'too-many';

export class ArchiveError extends Error {
  readonly fault: ArchiveFault;
  constructor(fault: ArchiveFault, message: string, cause?: unknown) {
    super(message, { cause });
    this.name = 'ArchiveError';
    this.fault = fault;
  }
}

/** Counts what comes out of an archive and stops it at its limits. */
export function makeUnpackMeter({ maxBytes, maxFiles }: UnpackLimits) {
  let bytes = 0;
  let files = 0;
  return (size: number): void => {
    if (++files > maxFiles)
      throw new ArchiveError('too-many', `the archive holds more than ${maxFiles} files`);
    bytes += size;
    if (bytes > maxBytes)
      throw new ArchiveError('too-big', `the archive unpacks to more than ${maxBytes} bytes`);
  };
}

/** Where a path out of an archive goes; throws when that is outside the folder. */
export function unpackedPath(folder: string, path: string): string {
  const target = resolve(folder, path);
  if (path.includes('\0') || !isBelow(folder, target)) {
    throw new ArchiveError('unsafe', `the archive wants to write outside its folder: ${path}`);
  }
  return target;
}
