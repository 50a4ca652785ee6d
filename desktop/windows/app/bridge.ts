import { randomUUID } from 'node:crypto';
import { type FileHandle, open, rm, writeFile } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { sourceOf } from '../../../common/source-of.ts';
import { makeQueue } from '../../../common/waiting/queue.ts';
import { sleep } from '../../../common/waiting/sleep.ts';
import { within } from '../../../common/waiting/within.ts';
import type { BrowserSession } from '../../browser-link.ts';
import type { AppWindowOptions, Asker, BridgeTable } from '../../windows.ts';
import { appOrigin } from '../app-origin.ts';
import { type Download, saveDownloadsIn } from '../pages/downloads.ts';
import { resultOf } from '../pages/page-actions.ts';
import { inOrder } from './page/in-order.ts';
import { overlay } from './page/overlay.ts';
import { packing } from './page/packing.ts';
import { type MainMessage, type PageMessage, pageBridge } from './page/page-bridge.ts';
import { type ShellMessage, type ShellWorld, shellWorld } from './page/shell-world.ts';

/** The shell's own world in each frame: it sees the page, the page doesn't see it. */
export const worldName = 'tova-shell';
const bindingName = 'toMain';
/** Longer values travel as files: the protocol's text costs some 100 ms for each megabyte. */
const longToPage = 100_000;
const longToMain = 500_000;
/** Read side by side: most of the time goes into memory that is touched for the first time. */
const readLength = 4 * 1024 * 1024;
/** For what hangs: a busy browser takes more than ten seconds to begin. */
const saveBeginsMs = 60_000;
/** The browser silently drops what a page saves beyond ten files in a second. */
const savesAtOnce = 8;
const savesPauseMs = 1_100;

const { pack, toText, fromText, toPieces, fromPieces } = packing();

interface Context {
  id: number;
  uniqueId: string;
  /** Files on their way to this page. */
  files: Set<string>;
}
interface Parcel {
  context: Context;
  text: string;
  /** Given to the page's shared element first. */
  file?: { path: string; link: string };
}

export interface Bridge {
  push(channel: string, value: unknown): void;
  /** Calls a function in the shell's world of the page, where `shell` is known. Fails without a page. */
  inShell<Arguments extends unknown[], Result>(
    script: (shell: ShellWorld, ...args: Arguments) => Result,
    ...args: Arguments
  ): Promise<Awaited<Result>>;
  /** The paths of files that the page holds back; empty for what has none. */
  heldPaths(id: number, count: number): Promise<string[]>;
  /** true: it was a long message of the page. */
  takeDownload(download: Download): boolean;
}

/** Carries calls, answers and pushes between the main process and the interface page, which may come and go. */
export function openBridge({
  root,
  session,
  frameId,
  folder,
  table,
  answer,
  asker,
  onShellMessage,
}: {
  root: BrowserSession;
  session: BrowserSession;
  frameId: string;
  /** Where long values lie on their way. */
  folder: string;
  table: BridgeTable;
  answer: AppWindowOptions['answer'];
  asker: Asker;
  onShellMessage(message: ShellMessage): void;
}): Bridge {
  const secret = `s${randomUUID()}`;
  const saves = new Map<string, (download: Download) => void>();
  let page: Context | undefined;
  const savesInTurn = makeQueue();
  /** When the page saved its latest long values. */
  let savedAt: number[] = [];

  session.on('Runtime.executionContextCreated', ({ context }) => {
    const { id, uniqueId, name, origin, auxData } = context;
    if (name !== worldName || auxData?.frameId !== frameId || origin !== appOrigin) return;
    forgetPage();
    page = { id, uniqueId, files: new Set() };
  });
  session.on('Runtime.executionContextDestroyed', ({ executionContextUniqueId }) => {
    if (page?.uniqueId === executionContextUniqueId) forgetPage();
  });
  session.on('Runtime.executionContextsCleared', forgetPage);
  session.on('Inspector.targetCrashed', forgetPage);

  function forgetPage(): void {
    for (const name of page?.files ?? []) rm(join(folder, name), { force: true }).catch(() => {});
    page = undefined;
  }

  const dispatch = inOrder((parcel: Parcel) => {
    if (parcel.context !== page) return;
    if (parcel.file) {
      const { path, link } = parcel.file;
      session.send('DOM.setFileInputFiles', { files: [path], objectId: link }).catch(() => {});
    }
    session
      .send('Runtime.callFunctionOn', {
        uniqueContextId: parcel.context.uniqueId,
        functionDeclaration: '(text) => shell.deliver(text)',
        arguments: [{ value: parcel.text }],
        silent: true,
      })
      .catch(() => {});
  });

  function deliver(context: Context, message: MainMessage): void {
    const packed = pack(message);
    if (packed.size < longToPage) dispatch({ context, text: toText(packed) });
    else dispatch(toFile(context, toPieces(packed)).catch((error) => undeliverable(context, message, error)));
  }

  async function toFile(context: Context, pieces: Uint8Array[]): Promise<Parcel> {
    const name = randomUUID();
    context.files.add(name);
    const [{ result }] = await Promise.all([
      session.send('Runtime.evaluate', { uniqueContextId: context.uniqueId, expression: 'shell.link' }),
      writeFile(join(folder, name), pieces, { mode: 0o600 }),
    ]);
    const text = toText(pack({ pieces: pieces.map(({ length }) => length) } satisfies MainMessage));
    return { context, text, file: { path: join(folder, name), link: result.objectId ?? '' } };
  }

  function undeliverable(context: Context, message: MainMessage, error: unknown): Parcel {
    if (!('id' in message)) throw error;
    return { context, text: toText(pack({ id: message.id, error: plainError(error) })) };
  }

  /** The browser counts what the page does, and one that was busy does at once all that it was asked for meanwhile. */
  const save = (url: string) =>
    savesInTurn(async () => {
      const pause = (savedAt.at(-savesAtOnce) ?? 0) + savesPauseMs - Date.now();
      if (pause > 0) await sleep(pause);
      await inShell((shell, address) => shell.save(address), url);
      savedAt = [...savedAt.slice(1 - savesAtOnce), Date.now()];
    });

  /** A page can't hand over a file but by saving it. */
  async function fetchLong({ url, pieces }: Extract<PageMessage, { kind: 'long' }>): Promise<PageMessage> {
    const begun = Promise.withResolvers<Download>();
    saves.set(url, begun.resolve);
    try {
      await saveDownloadsIn(root, folder);
      await save(url);
      const download = await within(saveBeginsMs, begun.promise);
      if (!download) throw new Error('The page could not send a long value');
      const file = await download.file;
      const read = await readPieces(file, pieces);
      rm(file, { force: true }).catch(() => {});
      return fromPieces(read) as PageMessage;
    } finally {
      inShell((_shell, address) => URL.revokeObjectURL(address), url).catch(() => {});
    }
  }

  const receive = inOrder(({ context, message }: { context: Context; message: PageMessage }) => {
    if (message.kind === 'call') respond(context, message);
    else if (message.kind === 'taken' && context.files.delete(message.file)) {
      rm(join(folder, basename(message.file)), { force: true }).catch(() => {});
    }
  });

  async function respond(context: Context, call: Extract<PageMessage, { kind: 'call' }>): Promise<void> {
    const { id, member, args } = call;
    const known = (id === undefined ? table.silent : table.requests)?.includes(member);
    try {
      if (!known) throw new Error(`There is no request named ${member}`);
      const value = await answer(member, args, asker);
      if (id !== undefined) deliver(context, { id, value });
    } catch (error) {
      if (id !== undefined) deliver(context, { id, error: plainError(error) });
    }
  }

  session.on('Runtime.bindingCalled', ({ name, payload, executionContextId }) => {
    const context = page;
    if (name !== bindingName || !context || executionContextId !== context.id) return;
    const message = fromText(payload) as PageMessage | ShellMessage;
    if (message.kind === 'call' || message.kind === 'taken') receive({ context, message });
    else if (message.kind === 'long') {
      const whole = fetchLong(message).then((fetched) => ({ context, message: fetched }));
      whole.catch((error) => {
        if (message.id !== undefined) deliver(context, { id: message.id, error: plainError(error) });
      });
      receive(whole);
    } else onShellMessage(message);
  });

  const inShell: Bridge['inShell'] = async (script, ...args) => {
    if (!page) throw new Error('There is no page to ask');
    const answered = await session.send('Runtime.callFunctionOn', {
      uniqueContextId: page.uniqueId,
      functionDeclaration: `(...args) => (${script})(shell, ...args)`,
      arguments: args.map((value) => ({ value })),
      awaitPromise: true,
      returnByValue: true,
      userGesture: true,
    });
    return resultOf(answered);
  };

  session.send('Runtime.addBinding', { name: bindingName, executionContextName: worldName }).catch(() => {});
  const scripts = { origin: appOrigin, secret };
  session
    .send('Page.addScriptToEvaluateOnNewDocument', {
      worldName,
      source: sourceOf(shellWorld, overlay, { ...scripts, binding: bindingName }),
    })
    .catch(() => {});
  session
    .send('Page.addScriptToEvaluateOnNewDocument', {
      source: sourceOf(pageBridge, packing, inOrder, { ...scripts, table, longText: longToMain }),
    })
    .catch(() => {});

  return {
    push(channel, value) {
      if (page) deliver(page, { channel, value });
    },
    inShell,
    async heldPaths(id, count) {
      const paths = Array.from({ length: count }, async (_, index) => {
        const { result } = await session.send('Runtime.evaluate', {
          uniqueContextId: page?.uniqueId,
          expression: `shell.heldFile(${id}, ${index})`,
        });
        const { path } = await session.send('DOM.getFileInfo', { objectId: result.objectId ?? '' });
        return path;
      });
      return Promise.all(paths.map((path) => path.catch(() => '')));
    },
    takeDownload(download) {
      const take = saves.get(download.url);
      saves.delete(download.url);
      take?.(download);
      return take !== undefined;
    },
  };
}

function plainError(error: unknown): { message: string; forUser: boolean } {
  const forUser = typeof error === 'object' && error !== null && 'forUser' in error && error.forUser === true;
  return { message: error instanceof Error ? error.message : String(error), forUser };
}

async function readPieces(path: string, lengths: number[]): Promise<Uint8Array<ArrayBuffer>[]> {
  const pieces = lengths.map((length) => new Uint8Array(length));
  const file = await open(path);
  try {
    const reads: Promise<void>[] = [];
    let position = 0;
    for (const piece of pieces) {
      for (let start = 0; start < piece.length; start += readLength) {
        reads.push(fill(piece.subarray(start, start + readLength), file, position + start));
      }
      position += piece.length;
    }
    await Promise.all(reads);
    return pieces;
  } finally {
    await file.close();
  }
}

async function fill(part: Uint8Array, file: FileHandle, position: number): Promise<void> {
  for (let read = 0; read < part.length; ) {
    const { bytesRead } = await file.read(part, read, part.length - read, position + read);
    if (bytesRead === 0) throw new Error('A long value arrived incomplete');
    read += bytesRead;
  }
}
