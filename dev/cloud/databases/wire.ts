// The little of PostgreSQL's protocol that is needed to let a client in and to tell whose turn it is.
import { once } from 'node:events';
import type { Socket } from 'node:net';

/** Waits for exactly so many bytes; throws when the client has left. */
async function readBytes(socket: Socket, count: number): Promise<Buffer> {
  for (;;) {
    const bytes: Buffer | null = count === 0 ? Buffer.alloc(0) : socket.read(count);
    if (bytes?.length === count) return bytes;
    if (bytes || socket.destroyed) throw new Error('The client has left');
    const over = new AbortController();
    await Promise.race(['readable', 'close'].map((event) => once(socket, event, over))).finally(() =>
      over.abort(),
    );
  }
}

/** One whole message. All but a client's first begin with a letter, their type. */
export async function readMessage(socket: Socket, { typed = true, limit = 2 ** 28 } = {}): Promise<Buffer> {
  const head = await readBytes(socket, typed ? 5 : 4);
  const length = head.readInt32BE(head.length - 4);
  if (length < 4 || length > limit) throw new Error('This is no message');
  return Buffer.concat([head, await readBytes(socket, length - 4)]);
}

export function message(type: string, body = ''): Buffer {
  const bytes = Buffer.from(`${type}\0\0\0\0${body}`);
  bytes.writeInt32BE(bytes.length - 1, 1);
  return bytes;
}

export const typeOf = (bytes: Buffer): string => bytes.toString('latin1', 0, 1);
export const askForPassword = message('R', '\0\0\0\x03');
export const readyOutsideTransaction = message('Z', 'I');
export const fatal = (code: string, text: string): Buffer => message('E', `SFATAL\0C${code}\0M${text}\0\0`);
