import type { Readable, Writable } from 'node:stream';
import type { BrowserLink, BrowserSession, Commands, Events } from '../browser-link.ts';
import { Listeners } from '../listeners.ts';

interface Waiting {
  method: string;
  resolve(result: unknown): void;
  reject(error: Error): void;
}
interface Message {
  id?: number;
  method?: string;
  params?: { sessionId?: string };
  sessionId?: string;
  result?: unknown;
  error?: { message: string; data?: string };
}

/** Speaks to a browser that somebody else has started, over its descriptors 3 and 4. */
export function linkOverPipes(toBrowser: Writable, fromBrowser: Readable): BrowserLink {
  const sessions = new Map<string, Session>();
  let lastId = 0;
  let ended = false;

  const write = (id: number, method: string, params: unknown, sessionId: string | undefined) => {
    if (ended) return false;
    toBrowser.write(`${JSON.stringify({ id, method, params, sessionId })}\0`);
    return true;
  };
  const makeSession = (id: string | undefined) =>
    new Session((method, params) => {
      lastId += 1;
      return write(lastId, method, params, id) ? lastId : undefined;
    });
  const root = makeSession(undefined);
  const sessionOf = (id: string | undefined) => (id === undefined ? root : sessions.get(id));

  function receive(message: Message): void {
    const session = sessionOf(message.sessionId);
    if (message.id !== undefined) {
      session?.settle(message.id, message);
      return;
    }
    const target = message.params?.sessionId;
    if (message.method === 'Target.attachedToTarget' && target) sessions.set(target, makeSession(target));
    // First of all, so that whoever hears of the crash can load the page again.
    if (message.method === 'Inspector.targetCrashed') session?.end('crashed');
    if (message.method) session?.emit(message.method, message.params);
    if (message.method === 'Target.detachedFromTarget' && target) {
      sessions.get(target)?.end('closed');
      sessions.delete(target);
    }
  }

  function end(): void {
    if (ended) return;
    ended = true;
    for (const session of [...sessions.values(), root]) session.end('closed');
    sessions.clear();
  }

  readMessages(fromBrowser, (text) => receive(JSON.parse(text)));
  for (const stream of [toBrowser, fromBrowser]) stream.on('close', end).on('error', end);

  return {
    root,
    session(id) {
      const session = sessions.get(id);
      if (!session) throw new Error('The page has been closed');
      return session;
    },
  };
}

/** Messages end in a zero byte; long ones come in many pieces, each looked at once. */
function readMessages(stream: Readable, receive: (text: string) => void): void {
  let pieces: Buffer[] = [];
  stream.on('data', (data: Buffer) => {
    let start = 0;
    for (let end = data.indexOf(0); end >= 0; end = data.indexOf(0, start)) {
      pieces.push(data.subarray(start, end));
      const text = pieces.length === 1 ? pieces[0]?.toString() : Buffer.concat(pieces).toString();
      pieces = [];
      start = end + 1;
      receive(text ?? '');
    }
    if (start < data.length) pieces.push(data.subarray(start));
  });
}

class Session implements BrowserSession {
  #write: (method: string, params: unknown) => number | undefined;
  #waiting = new Map<number, Waiting>();
  #listeners = new Listeners<Record<string, unknown>>();
  #end = Promise.withResolvers<'closed' | 'crashed'>();
  #state: 'open' | 'closed' | 'crashed' = 'open';

  constructor(write: (method: string, params: unknown) => number | undefined) {
    this.#write = write;
  }

  get gone() {
    return this.#end.promise;
  }

  send<M extends keyof Commands>(
    method: M,
    ...params: Commands[M]['paramsType']
  ): Promise<Commands[M]['returnType']> {
    return new Promise((resolve, reject) => {
      // Until it is loaded again, a crashed page answers nothing.
      if (this.#state === 'crashed' && method === 'Page.navigate') this.#state = 'open';
      const id = this.#state === 'open' ? this.#write(method, params[0] ?? {}) : undefined;
      if (id === undefined) reject(goneError(method, this.#state === 'crashed' ? 'crashed' : 'closed'));
      else this.#waiting.set(id, { method, resolve, reject });
    });
  }

  on<E extends keyof Events>(event: E, listener: (...args: Events[E]) => void): () => void {
    return this.#listeners.on(event, listener as (params: unknown) => void);
  }

  emit(event: string, params: unknown): void {
    this.#listeners.tell(event, params);
  }

  settle(id: number, { result, error }: Message): void {
    const waiting = this.#waiting.get(id);
    this.#waiting.delete(id);
    if (error) {
      const detail = error.data ? ` ${error.data}` : '';
      waiting?.reject(new Error(`${waiting.method}: ${error.message}${detail}`));
    } else waiting?.resolve(result);
  }

  end(how: 'closed' | 'crashed'): void {
    if (this.#state !== 'closed') this.#state = how;
    const waiting = [...this.#waiting.values()];
    this.#waiting.clear();
    this.#end.resolve(how);
    if (how === 'crashed') this.#end = Promise.withResolvers();
    for (const { method, reject } of waiting) reject(goneError(method, how));
  }
}

const goneError = (method: string, how: 'closed' | 'crashed') =>
  new Error(`${method}: the page has ${how === 'crashed' ? 'crashed' : 'been closed'}`);
