import { zipSync } from 'fflate';

/** A zip file of these files, in their order. */
export function writeZip(files: Iterable<readonly [string, Buffer | string]>): Buffer {
  const contents = Array.from(files, ([path, content]) => [path, Buffer.from(content)] as const);
  return Buffer.from(zipSync(Object.fromEntries(contents)));
}
