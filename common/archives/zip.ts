import { createReadStream, createWriteStream } from 'node:fs';
import { type FileHandle, mkdir, open, writeFile } from 'node:fs/promises';
import { devNull } from 'node:os';
import { dirname } from 'node:path';
import { PassThrough } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import { promisify } from 'node:util';
import { crc32, createInflateRaw, inflateRaw, inflateRawSync } from 'node:zlib';
import { errorCode } from '../files/writing/replace-file.ts';
import { decodeText } from '../formats/decode-text.ts';
import { inParallel } from '../waiting/in-parallel.ts';
import {
  ArchiveError,
  makeUnpackMeter,
  type Unpacked,
  type UnpackLimits,
  type UnpackOptions,
  unpackedPath,
} from './unpack.ts';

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

/** Unpacks a zip file into a folder that is there. Nothing is written when its list of files breaks a rule. */
export async function unzip(
  archive: string,
  folder: string,
  { include = () => true, ...limits }: UnpackOptions,
): Promise<Unpacked> {
  const file = await open(archive);
  try {
    const entries = (await readEntries(file)).filter((entry) => include(entry.path));
    const meter = makeUnpackMeter(limits);
    const links: string[] = [];
    const wanted: [string, ZipEntry][] = [];
    for (const entry of entries) {
      const target = unpackedPath(folder, entry.path);
      if (entry.isLink) {
        links.push(entry.path);
        continue;
      }
      checkReadable(entry);
      meter(entry.size);
      wanted.push([target, entry]);
    }
    const folders = wanted.map(([target, { path }]) => (path.endsWith('/') ? target : dirname(target)));
    for (const path of new Set(folders)) await mkdir(path, { recursive: true });
    const files = wanted.filter(([, { path }]) => !path.endsWith('/'));
    await inParallel(files, 16, ([target, entry]) => writeEntry(archive, file, entry, target));
    return { links };
  } finally {
    await file.close();
  }
}

/** Throws unless the archive really unpacks within these limits. For files that another reader is going to open. */
export async function checkZip(archive: string, limits: UnpackLimits): Promise<void> {
  const file = await open(archive);
  try {
    const entries = await readEntries(file);
    const meter = makeUnpackMeter(limits);
    for (const entry of entries) {
      checkReadable(entry);
      meter(entry.size);
    }
    await inParallel(entries, 16, (entry) => writeEntry(archive, file, entry, devNull));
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
  for (const entry of entries.filter(({ path }) => !path.endsWith('/') && include(path))) {
    checkReadable(entry);
    files.set(entry.path, await readEntry(archive, entry));
  }
  return files;
}

const damaged = (cause?: unknown) => new ArchiveError('damaged', 'the zip file is damaged', cause);

function checkReadable({ path, encrypted, method }: ZipEntry): void {
  if (encrypted) throw new ArchiveError('unsupported', `the zip file is protected by a password: ${path}`);
  if (method !== stored && method !== deflated) {
    throw new ArchiveError('unsupported', `the zip file is packed in a way that can't be read: ${path}`);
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

async function dataStart(file: ZipSource, entry: ZipEntry): Promise<number> {
  const header = await readAt(file, entry.at, 30);
  return entry.at + 30 + header.readUInt16LE(26) + header.readUInt16LE(28);
}

async function readEntry(archive: Buffer, entry: ZipEntry): Promise<Buffer> {
  const packed = await readAt(archive, await dataStart(archive, entry), entry.packedSize);
  if (entry.method === stored) return asPromised(entry, packed);
  const data = await promisify(inflateRaw)(packed, { maxOutputLength: Math.max(entry.size, 1) }).catch(
    (error) => {
      throw damaged(error);
    },
  );
  return asPromised(entry, data);
}

async function writeEntry(archive: string, file: FileHandle, entry: ZipEntry, target: string): Promise<void> {
  const start = await dataStart(file, entry);
  try {
    if (Math.max(entry.size, entry.packedSize) <= wholeUpTo) {
      await writeFile(target, unpackWhole(entry, await readAt(file, start, entry.packedSize)));
    } else {
      const packed = createReadStream(archive, { start, end: start + entry.packedSize - 1 });
      const unpack = entry.method === stored ? new PassThrough() : createInflateRaw();
      await pipeline(packed, unpack, checked(entry), createWriteStream(target));
    }
  } catch (error) {
    throw /^(Z_|ERR_BUFFER_TOO_LARGE)/.test(errorCode(error) ?? '') ? damaged(error) : error;
  }
}

/** Small files, which most are, go several times faster without streams. */
const wholeUpTo = 1024 * 1024;

function unpackWhole(entry: ZipEntry, packed: Buffer): Buffer {
  if (entry.method === stored) return asPromised(entry, packed);
  return asPromised(entry, inflateRawSync(packed, { maxOutputLength: Math.max(entry.size, 1) }));
}

function asPromised({ size, crc }: ZipEntry, data: Buffer): Buffer {
  if (data.length !== size || crc32(data) !== crc) throw damaged();
  return data;
}

/** Lets through what the list of files has promised, and no byte more. */
function checked({ size, crc }: ZipEntry) {
  return async function* (chunks: AsyncIterable<Buffer>) {
    let length = 0;
    let sum = 0;
    for await (const chunk of chunks) {
      length += chunk.length;
      if (length > size) throw damaged();
      sum = crc32(chunk, sum);
      yield chunk;
    }
    if (length !== size || sum !== crc) throw damaged();
  };
}
