import { type FileHandle, mkdir, open, writeFile } from 'node:fs/promises';
import { dirname } from 'node:path';
import { crc32, inflateRawSync } from 'node:zlib';
import { decodeText } from '../formats/decode-text.ts';
import { inParallel } from '../waiting/in-parallel.ts';
import { ArchiveError, makeUnpackMeter, type Unpacked, type UnpackOptions, unpackedPath } from './unpack.ts';

interface ZipEntry {
  path: string;
  isLink: boolean;
  encrypted: boolean;
  method: number;
  crc: number;
  packedSize: number;
  size: number;
  /** Where its local header begins. */
  at: number;
}

/** A zip file on the disk or in memory. */
type ZipSource = FileHandle | Buffer;

const stored = 0;
const deflated = 8;

/**
 * Unpacks a zip file into a folder that is there. Nothing is written when its list of files breaks a rule. Each file is
 * held in memory whole, so `include` leaves out what is large.
 */
export async function unzip(
  archive: string,
  folder: string,
  { include = () => true, ...limits }: UnpackOptions,
): Promise<Unpacked> {
  const file = await open(archive);
  try {
    const meter = makeUnpackMeter(limits);
    const links: string[] = [];
    const folders = new Set<string>();
    const files: [string, ZipEntry][] = [];
    for (const entry of await readEntries(file)) {
      if (!include(entry.path, entry.size)) continue;
      const target = unpackedPath(folder, entry.path);
      if (entry.isLink) {
        links.push(entry.path);
        continue;
      }
      meter(entry.size);
      const isFolder = entry.path.endsWith('/');
      folders.add(isFolder ? target : dirname(target));
      if (!isFolder) files.push([target, entry]);
    }
    for (const path of folders) await mkdir(path, { recursive: true });
    await inParallel(files, 16, async ([target, entry]) => writeFile(target, await readEntry(file, entry)));
    return { links };
  } finally {
    await file.close();
  }
}

/** The included files of a zip file in memory, by path. All of its files count against the limits. */
export async function readZip(
  archive: Buffer,
  { include = () => true, ...limits }: UnpackOptions,
): Promise<Map<string, Buffer>> {
  const entries = await readEntries(archive);
  const meter = makeUnpackMeter(limits);
  for (const entry of entries) meter(entry.size);
  const files = new Map<string, Buffer>();
  for (const entry of entries)
    if (!entry.path.endsWith('/') && include(entry.path, entry.size))
      files.set(entry.path, await readEntry(archive, entry));
  return files;
}

const damaged = (cause?: unknown) => new ArchiveError('damaged', 'the zip file is damaged', cause);

/** Its content, if that is what the list of files has promised. */
async function readEntry(file: ZipSource, entry: ZipEntry): Promise<Buffer> {
  const { path, encrypted, method, size } = entry;
  if (encrypted) throw new ArchiveError('unsupported', `the zip file is protected by a password: ${path}`);
  if (method !== stored && method !== deflated) {
    throw new ArchiveError('unsupported', `the zip file is packed in a way that can't be read: ${path}`);
  }
  const header = await readAt(file, entry.at, 30);
  const start = entry.at + 30 + header.readUInt16LE(26) + header.readUInt16LE(28);
  const packed = await readAt(file, start, entry.packedSize);
  const data = method === stored ? packed : inflate(packed, size);
  if (data.length !== size || crc32(data) !== entry.crc) throw damaged();
  return data;
}

function inflate(packed: Buffer, size: number): Buffer {
  try {
    return inflateRawSync(packed, { maxOutputLength: Math.max(size, 1) });
  } catch (error) {
    throw damaged(error);
  }
}

/** More than the list of a million files takes. */
const longestRead = 256 * 1024 * 1024;

async function readAt(file: ZipSource, position: number, length: number): Promise<Buffer> {
  if (position < 0 || length < 0 || length > longestRead) throw damaged();
  if (Buffer.isBuffer(file)) {
    if (position + length > file.length) throw damaged();
    return file.subarray(position, position + length);
  }
  const { buffer, bytesRead } = await file.read(Buffer.alloc(length), 0, length, position);
  if (bytesRead !== length) throw damaged();
  return buffer;
}

/** The list of files stands at the end; the record that tells where is the last thing but a comment. */
async function readEntries(file: ZipSource): Promise<ZipEntry[]> {
  const size = Buffer.isBuffer(file) ? file.length : (await file.stat()).size;
  const tail = await readAt(file, Math.max(0, size - 65_557), Math.min(size, 65_557));
  const end = tail.lastIndexOf('PK\x05\x06', undefined, 'latin1');
  if (end < 0 || end + 22 > tail.length) throw damaged();
  const { position, length } = (await findLongList(file, tail, end)) ?? {
    length: tail.readUInt32LE(end + 12),
    position: tail.readUInt32LE(end + 16),
  };
  return parseEntries(await readAt(file, position, length));
}

/** Archives with more than 65,535 files or 4 GB tell it in a record of its own. */
async function findLongList(file: ZipSource, tail: Buffer, end: number) {
  const locator = end - 20;
  if (locator < 0 || tail.toString('latin1', locator, locator + 4) !== 'PK\x06\x07') return undefined;
  const record = await readAt(file, Number(tail.readBigUInt64LE(locator + 8)), 56);
  return { length: Number(record.readBigUInt64LE(40)), position: Number(record.readBigUInt64LE(48)) };
}

function parseEntries(list: Buffer): ZipEntry[] {
  const entries: ZipEntry[] = [];
  try {
    for (let at = 0; at < list.length; ) {
      if (list.toString('latin1', at, at + 4) !== 'PK\x01\x02') throw damaged();
      const nameEnd = at + 46 + list.readUInt16LE(at + 28);
      const extraEnd = nameEnd + list.readUInt16LE(at + 30);
      const [size, packedSize, offset] = longNumbers(list.subarray(nameEnd, extraEnd), [
        list.readUInt32LE(at + 24),
        list.readUInt32LE(at + 20),
        list.readUInt32LE(at + 42),
      ]);
      entries.push({
        path: decodeName(list.subarray(at + 46, nameEnd)),
        isLink: (list.readUInt16LE(at + 40) & 0xf000) === 0xa000,
        encrypted: (list.readUInt16LE(at + 8) & 1) === 1,
        method: list.readUInt16LE(at + 10),
        crc: list.readUInt32LE(at + 16),
        size,
        packedSize,
        at: offset,
      });
      at = extraEnd + list.readUInt16LE(at + 32);
    }
  } catch (error) {
    throw error instanceof ArchiveError ? error : damaged(error);
  }
  return entries;
}

/** A number that doesn't fit stands in the extra fields, in this order. */
function longNumbers(extra: Buffer, numbers: [number, number, number]): [number, number, number] {
  let field = 0;
  while (field + 4 <= extra.length && extra.readUInt16LE(field) !== 1)
    field += 4 + extra.readUInt16LE(field + 2);
  let at = field + 4;
  const whole = (number: number) => {
    if (number !== 0xffffffff) return number;
    at += 8;
    return Number(extra.readBigUInt64LE(at - 8));
  };
  return [whole(numbers[0]), whole(numbers[1]), whole(numbers[2])];
}

/** Any bytes at all make a Latin name. */
const decodeName = (bytes: Buffer): string => decodeText(bytes, 'latin1').replaceAll('\\', '/');
