import { open } from 'node:fs/promises';
import { contentTypeOf } from '../../../../common/files/names/content-type.ts';
import type { WebAnswer } from '../../../windows.ts';

/** What a player is given at once; it asks on for the rest. */
const piece = 2 * 1024 * 1024;
const notFound: PlainAnswer = {
  status: 404,
  headers: { 'content-type': 'text/plain; charset=utf-8' },
  body: Buffer.from('not found'),
};

interface PlainAnswer {
  status: number;
  headers: Record<string, string>;
  body: Uint8Array;
}

/** Reads the file that an answer names, or the part of it that was asked for. */
export async function plainAnswer(answer: WebAnswer, range: string | undefined): Promise<PlainAnswer> {
  const { status = 200, headers = {}, body = '' } = answer;
  if (typeof body === 'string') return { status, headers, body: Buffer.from(body) };
  if (body instanceof Uint8Array) return { status, headers, body };
  const file = await open(body.file).catch(() => undefined);
  if (!file) return notFound;
  try {
    const { size } = await file.stat();
    const typed = { 'content-type': contentTypeOf(body.file), 'accept-ranges': 'bytes', ...headers };
    const part = range ? rangeOf(range, size) : undefined;
    if (part === 'outside') {
      return { status: 416, headers: { 'content-range': `bytes */${size}` }, body: new Uint8Array() };
    }
    if (!part) return { status, headers: typed, body: await file.readFile() };
    const { buffer, bytesRead } = await file.read(Buffer.alloc(part.length), 0, part.length, part.start);
    const contentRange = `bytes ${part.start}-${part.start + bytesRead - 1}/${size}`;
    return {
      status: 206,
      headers: { ...typed, 'content-range': contentRange },
      body: buffer.subarray(0, bytesRead),
    };
  } catch {
    return notFound;
  } finally {
    await file.close();
  }
}

/** undefined: not a range that we know, so the whole file is due. */
function rangeOf(header: string, size: number): { start: number; length: number } | 'outside' | undefined {
  const [, from, to] = header.match(/^bytes=(\d*)-(\d*)$/) ?? [];
  if (from === undefined || to === undefined || (!from && !to)) return undefined;
  const start = from ? Number(from) : Math.max(0, size - Number(to));
  const end = from && to ? Math.min(Number(to), size - 1) : size - 1;
  if (start > end) return 'outside';
  return { start, length: Math.min(end - start + 1, piece) };
}
