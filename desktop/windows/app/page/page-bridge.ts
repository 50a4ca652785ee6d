import type { BridgeTable } from '../../../windows.ts';
import type { inOrder } from './in-order.ts';
import type { packing } from './packing.ts';

export type BridgeMember = (...args: unknown[]) => unknown;

/** From the page's world to the main process. */
export type PageMessage =
  | { kind: 'call'; id?: number; member: string; args: unknown[] }
  /** The message itself is long and waits at this address, in pieces of these lengths. */
  | { kind: 'long'; url: string; pieces: number[]; id?: number }
  | { kind: 'taken'; file: string };

export type MainMessage =
  /** The message itself is long and stands in the file of the shared element. */
  | { pieces: number[] }
  | { channel: string; value: unknown }
  | { id: number; value: unknown }
  | { id: number; error: { message: string; forUser: boolean } };

/**
 * Runs in the page's own world before its first script and builds the object that the page calls. Only the
 * interface page's top frame gets one. It reaches the main process through an element that it shares with the
 * shell's own world and that no page script can find.
 */
export function pageBridge(
  makePacking: typeof packing,
  makeInOrder: typeof inOrder,
  options: { origin: string; secret: string; table: BridgeTable; longText: number },
): void {
  const { origin, secret, table } = options;
  if (window !== window.top || location.origin !== origin) return;

  const { pack, toText, fromText, toPieces, fromPieces } = makePacking();
  const calls = new Map<number, PromiseWithResolvers<unknown>>();
  const listeners = new Map<string, Set<(value: unknown) => void>>();
  const paths = new WeakMap<object, string>();
  let newPaths: string[] | undefined;
  let lastCall = 0;
  let link: HTMLInputElement | undefined;

  addEventListener(
    `${secret}-link`,
    (event) => {
      event.stopImmediatePropagation();
      link = (event as FocusEvent).relatedTarget as HTMLInputElement;
    },
    { once: true, capture: true },
  );
  dispatchEvent(new Event(secret));
  if (!link) return;
  const shared = link;

  function sendText(text: string): void {
    shared.dispatchEvent(new CustomEvent('out', { detail: text }));
  }

  function send(message: PageMessage): void {
    const packed = pack(message);
    if (packed.size < options.longText) {
      sendText(toText(packed));
      return;
    }
    const pieces = toPieces(packed);
    const url = URL.createObjectURL(new Blob(pieces));
    const id = message.kind === 'call' ? message.id : undefined;
    send({ kind: 'long', url, pieces: pieces.map(({ length }) => length), id });
  }

  function call(member: string, args: unknown[]): Promise<unknown> {
    const answer = Promise.withResolvers<unknown>();
    lastCall += 1;
    const id = lastCall;
    try {
      send({ kind: 'call', id, member, args });
      calls.set(id, answer);
    } catch (error) {
      answer.reject(error);
    }
    return answer.promise;
  }

  function receive(message: MainMessage): void {
    if ('pieces' in message) return;
    if ('channel' in message) {
      for (const listener of [...(listeners.get(message.channel) ?? [])]) {
        try {
          listener(message.value);
        } catch (error) {
          reportError(error);
        }
      }
      return;
    }
    const answer = calls.get(message.id);
    calls.delete(message.id);
    if ('value' in message) answer?.resolve(message.value);
    else answer?.reject(Object.assign(new Error(message.error.message), { forUser: message.error.forUser }));
  }

  async function readLong(file: File, lengths: number[]): Promise<MainMessage> {
    let end = 0;
    const pieces = lengths.map((length) => {
      end += length;
      return file.slice(end - length, end).arrayBuffer();
    });
    const bytes = (await Promise.all(pieces)).map((piece) => new Uint8Array(piece));
    send({ kind: 'taken', file: file.name });
    return fromPieces(bytes) as MainMessage;
  }

  const received = makeInOrder(receive);
  shared.addEventListener('in', (event) => {
    const message = fromText((event as CustomEvent).detail) as MainMessage;
    const file = shared.files?.[0];
    received('pieces' in message && file ? readLong(file, message.pieces) : message);
  });

  // The shell holds `drop` and `change` back until it knows the files' paths, and then fires them again.
  shared.addEventListener('paths', (event) => {
    newPaths = JSON.parse((event as CustomEvent).detail);
  });
  const learnPaths = (event: Event) => {
    const files =
      event instanceof DragEvent ? event.dataTransfer?.files : (event.target as HTMLInputElement).files;
    if (!newPaths || !files) return;
    for (const [index, file] of [...files].entries()) paths.set(file, newPaths[index] ?? '');
    newPaths = undefined;
  };
  addEventListener('drop', learnPaths, true);
  addEventListener('change', learnPaths, true);

  const members: Record<string, string | BridgeMember> = {
    ...table.fixed,
    pathForFile: (file) => (file instanceof File ? (paths.get(file) ?? '') : ''),
  };
  for (const member of table.requests) members[member] = (...args) => call(member, args);
  for (const member of table.silent ?? [])
    members[member] = (...args) => send({ kind: 'call', member, args });
  for (const [member, channel] of Object.entries(table.events)) {
    members[member] = (listener) => {
      const own = (value: unknown) => (listener as (value: unknown) => void)(value);
      const all = listeners.get(channel) ?? new Set();
      listeners.set(channel, all.add(own));
      return () => {
        all.delete(own);
      };
    };
  }
  Object.defineProperty(window, 'velmora', { value: Object.freeze(members), enumerable: true });
}
