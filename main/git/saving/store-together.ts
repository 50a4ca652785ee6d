import { createHash } from 'node:crypto';
import { lstatSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { crc32, deflateSync } from 'node:zlib';
import type { Repository } from 'es-git';
import { writeGitFile } from '../files/git-file.ts';

const fewFiles = 50;
const filesPerPack = 1000;
export const isSmall = (bytes: number): boolean => bytes < 64 * 1024;
/** With little memory to prepare for each file, which takes longer than the packing. */
const quickly = { level: 1, windowBits: 12, memLevel: 5, chunkSize: 4096 };

/**
 * Stores the contents of many files in one pack, where git finds them when they are added. The disk is waited for once
 * then; for thousands of files, each by itself, that takes seconds.
 */
export function storeTogether<File>(
  repo: Repository,
  files: readonly File[],
  smallContentOf: (file: File) => Uint8Array | undefined,
): void {
  for (let at = 0; files.length - at > fewFiles; at += filesPerPack) {
    const batch = files.slice(at, at + filesPerPack);
    const { name, pack, index } = packOf(batch.flatMap((file) => smallContentOf(file) ?? []));
    const file = join(repo.path(), 'objects', 'pack', `pack-${name}`);
    writeGitFile(repo, `${file}.pack`, pack);
    writeGitFile(repo, `${file}.idx`, index);
  }
}

/** Nothing for what has gone or can't be read: adding it tells of that. */
export function smallContent(path: string): Buffer | undefined {
  try {
    const state = lstatSync(path);
    return state.isFile() && isSmall(state.size) ? readFileSync(path) : undefined;
  } catch {
    return undefined;
  }
}

/** Git's own format, version 2 of both files. */
function packOf(contents: Uint8Array[]) {
  const blobs = new Map(contents.map((content) => [nameOf(content), content]));
  const ids = [...blobs.keys()].sort();
  const entries = [...blobs].map(([id, content]) => ({ id, bytes: entryOf(content) }));
  const pack = sealed([Buffer.from('PACK'), numbers(2, ids.length), ...entries.map(({ bytes }) => bytes)]);
  const places = new Map<string, { at: number; crc: number }>();
  let at = 12;
  for (const { id, bytes } of entries) {
    places.set(id, { at, crc: crc32(bytes) });
    at += bytes.length;
  }
  const shelves = ids.map((id) => Number.parseInt(id.slice(0, 2), 16));
  const upTo = (_: unknown, shelf: number) => shelves.filter((one) => one <= shelf).length;
  const index = sealed([
    numbers(0xff744f63, 2, ...Array.from({ length: 256 }, upTo)),
    Buffer.from(ids.join(''), 'hex'),
    numbers(...ids.map((id) => places.get(id)?.crc ?? 0)),
    numbers(...ids.map((id) => places.get(id)?.at ?? 0)),
    pack.subarray(-20),
  ]);
  return { name: pack.subarray(-20).toString('hex'), pack, index };
}

const sha1 = (...parts: (string | Uint8Array)[]): Buffer => {
  const hash = createHash('sha1');
  for (const part of parts) hash.update(part);
  return hash.digest();
};
const nameOf = (content: Uint8Array) => sha1(`blob ${content.length}\0`, content).toString('hex');

const numbers = (...values: number[]) => Buffer.from(new Uint32Array(values).buffer).swap32();

function sealed(parts: Buffer[]): Buffer {
  const body = Buffer.concat(parts);
  return Buffer.concat([body, sha1(body)]);
}

/** The kind and the length stand before the packed content: four bits, then seven in each further byte. */
function entryOf(content: Uint8Array): Buffer {
  const blob = 3;
  const head = [(blob << 4) | (content.length & 15)];
  for (let rest = content.length >> 4; rest > 0; rest >>= 7) {
    head[head.length - 1] = (head.at(-1) ?? 0) | 0x80;
    head.push(rest & 0x7f);
  }
  return Buffer.concat([Buffer.from(head), deflateSync(content, quickly)]);
}
