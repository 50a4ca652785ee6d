import { setImmediate as breathe } from 'node:timers/promises';
import { promisify } from 'node:util';
import { constants, crc32, deflateRaw, gunzip } from 'node:zlib';
import { fileNameBytes } from '../../common/files/names/fit-file-name.ts';
import { mebibyte } from '../../shared/text/format-bytes.ts';
import { AppError } from '../operations/errors.ts';

/** One file of an archive. Folders exist only as the beginnings of paths. */
export interface ArchiveEntry {
  /** Relative, its parts joined by `/`. */
  path: string;
  content: Uint8Array;
}

/** The most that an archive out of the cloud may unpack to. */
export const cloudArchiveLimit = 200 * mebibyte;

const block = 512;
const zeros = Buffer.alloc(2 * block);
const paddingOf = (size: number) => (block - (size % block)) % block;

const gzipHead = Buffer.from([0x1f, 0x8b, 8, 0, 0, 0, 0, 0, 0, 3]);
const lastDeflateBlock = Buffer.from([3, 0]);
/** One of Node's four threads stays free for files. */
const threads = 3;
const pieceBytes = mebibyte / 2;
/** Level 4 takes a third less time than the usual 6, and leaves code three percent larger. */
const compression = { level: 4, finishFlush: constants.Z_SYNC_FLUSH, chunkSize: pieceBytes };

/** Packs files as ustar with gzip. Its pieces are compressed side by side and join into one plain stream. */
export async function packTarGz(entries: readonly ArchiveEntry[], now = Date.now()): Promise<Buffer> {
  const pieces: Promise<Buffer>[] = [];
  let checksum = 0;
  let size = 0;
  for (const piece of piecesOf(entries, Math.floor(now / 1000))) {
    await pieces.at(-threads);
    pieces.push(promisify(deflateRaw)(piece, compression));
    checksum = crc32(piece, checksum);
    size += piece.length;
    // Waiting for a piece that is done already gives no other work its turn.
    await breathe();
  }
  const tail = Buffer.alloc(8);
  tail.writeUInt32LE(checksum, 0);
  tail.writeUInt32LE(size % 2 ** 32, 4);
  return Buffer.concat([gzipHead, ...(await Promise.all(pieces)), lastDeflateBlock, tail]);
}

/** Small files are joined, since each piece is a trip to another thread; a large one is cut. */
function* piecesOf(entries: readonly ArchiveEntry[], time: number): Generator<Uint8Array> {
  let waiting: Uint8Array[] = [];
  let size = 0;
  for (const { path, content } of entries) {
    waiting.push(headerOf(path, content.length, time));
    size += block + content.length;
    if (size < pieceBytes) waiting.push(content);
    else {
      yield Buffer.concat(waiting);
      for (let at = 0; at < content.length; at += pieceBytes) yield content.subarray(at, at + pieceBytes);
      waiting = [];
      size = 0;
    }
    waiting.push(zeros.subarray(0, paddingOf(content.length)));
  }
  yield Buffer.concat([...waiting, zeros]);
}

const octal = (value: number, digits: number) => `${value.toString(8).padStart(digits, '0')}\0`;

const blankHeader = Buffer.alloc(block);
blankHeader.write(`${octal(0o644, 7)}${octal(0, 7)}${octal(0, 7)}`, 100);
blankHeader.write(`${' '.repeat(8)}0`, 148);
blankHeader.write('ustar\x0000', 257);

function headerOf(path: string, size: number, time: number): Buffer {
  const { prefix, name } = splitPath(path);
  const header = Buffer.from(blankHeader);
  header.write(name, 0);
  header.write(`${octal(size, 11)}${octal(time, 11)}`, 124);
  header.write(prefix, 345);
  let checksum = 0;
  for (let at = 0; at < block; at++) checksum += header[at] ?? 0;
  header.write(octal(checksum, 6), 148);
  return header;
}

/** Beside the name, a header holds 155 bytes of the folders before it. */
function splitPath(path: string): { prefix: string; name: string } {
  if (Buffer.byteLength(path) <= fileNameBytes) return { prefix: '', name: path };
  for (let slash = path.lastIndexOf('/', 155); slash > 0; slash = path.lastIndexOf('/', slash - 1)) {
    const [prefix, name] = [path.slice(0, slash), path.slice(slash + 1)];
    if (Buffer.byteLength(prefix) <= 155 && Buffer.byteLength(name) <= fileNameBytes) return { prefix, name };
  }
  throw new AppError('publish.pathTooLong', { path });
}

/**
 * The files of an archive, as views of one buffer; `limit` is for all their contents together. Paths come as they
 * are stored: whoever writes them must keep them inside their folder.
 */
export async function unpackTarGz(archive: Uint8Array, limit: number): Promise<ArchiveEntry[]> {
  const tar = await promisify(gunzip)(archive, { maxOutputLength: limit + mebibyte, chunkSize: mebibyte });
  const entries: ArchiveEntry[] = [];
  let total = 0;
  for (let at = 0; at + block <= tar.length; ) {
    const header = tar.subarray(at, at + block);
    if (header.equals(zeros.subarray(0, block))) break;
    const { path, type, size } = readHeader(header);
    if (!['0', '', '5'].includes(type)) throw new AppError('archive.unsupported', { path });
    const start = at + block;
    if (size === undefined || start + size > tar.length) throw new AppError('archive.incomplete');
    at = start + size + paddingOf(size);
    if (type === '5') continue;
    total += size;
    if (total > limit) throw new AppError('archive.tooBig', { max: Math.round(limit / mebibyte) });
    entries.push({ path, content: tar.subarray(start, start + size) });
  }
  return entries;
}

function readHeader(header: Buffer) {
  const field = (start: number, length: number) => {
    const bytes = header.subarray(start, start + length);
    const end = bytes.indexOf(0);
    return bytes.toString('utf8', 0, end < 0 ? length : end);
  };
  const [name, prefix, size] = [field(0, 100), field(345, 155), field(124, 12).trim()];
  return {
    path: prefix ? `${prefix}/${name}` : name,
    type: field(156, 1),
    // A negative size would lead the walk in a circle.
    size: /^[0-7]*$/.test(size) ? Number.parseInt(size || '0', 8) : undefined,
  };
}
