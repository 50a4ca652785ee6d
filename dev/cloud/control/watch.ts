import type { IncomingMessage, ServerResponse } from 'node:http';
import { sleep } from '../../../common/waiting/sleep.ts';
import { Reply, written } from '../http/router.ts';
import { Holds } from './holds.ts';

export interface SeenRequest {
  at: string;
  method: string;
  path: string;
  query: Record<string, string>;
  headers: Record<string, string>;
  body: unknown;
  /** 0 while the answer is under way, or when the connection was cut. */
  status: number;
}

/** What happens to the next requests of a path, in place of or before the real answer. */
export interface PlannedAnswer {
  method?: string;
  /** As in the address; `*` stands for anything. */
  path: string;
  /** How many requests it is for; 1 unless given, 0 for all. */
  times?: number;
  delayMs?: number;
  /** Waits until released under this name. */
  hold?: string;
  /** Cuts the connection. */
  drop?: boolean;
  /** Without a status the real answer follows. */
  status?: number;
  headers?: Record<string, string>;
  body?: unknown;
}

/** Sees every request first: remembers it, and does what a test has planned for it. */
export class Watch {
  clockShiftMs = 0;
  requests: SeenRequest[] = [];
  readonly holds = new Holds();
  #planned: { plan: PlannedAnswer; left: number; pattern: RegExp }[] = [];

  plan(plan: PlannedAnswer) {
    const pattern = new RegExp(`^${plan.path.split('*').map(escapePattern).join('.*')}$`);
    this.#planned.push({
      plan,
      pattern,
      left: plan.times === 0 ? Number.POSITIVE_INFINITY : (plan.times ?? 1),
    });
  }

  forget() {
    this.#planned = [];
    this.requests = [];
    this.clockShiftMs = 0;
    this.holds.releaseAll();
  }

  async arrive(
    request: IncomingMessage,
    response: ServerResponse,
    url: URL,
    body: Record<string, unknown>,
  ): Promise<Reply | typeof written | null> {
    if (url.pathname.startsWith('/dev/')) return null;
    this.#remember(request, response, url, body);
    const next = this.#planned.find(
      ({ plan, pattern }) =>
        pattern.test(url.pathname) && (!plan.method || plan.method.toUpperCase() === request.method),
    );
    if (!next) return null;
    next.left -= 1;
    if (next.left <= 0) this.#planned = this.#planned.filter((one) => one !== next);
    const { delayMs, hold, drop, status, headers, body: answer } = next.plan;
    const gone = goneSignal(response);
    if (delayMs) await sleep(delayMs, gone).catch(() => {});
    if (hold) await this.holds.wait(hold, gone);
    if (drop) {
      response.destroy();
      return written;
    }
    if (status === undefined) return null;
    const said = answer ?? (status < 400 ? {} : { error: { message: `planned failure ${status}` } });
    const text = typeof said === 'string' ? said : JSON.stringify(said);
    return new Reply(status, { 'content-type': 'application/json', ...headers }, text);
  }

  #remember(request: IncomingMessage, response: ServerResponse, url: URL, body: Record<string, unknown>) {
    const seen: SeenRequest = {
      at: new Date().toISOString(),
      method: request.method ?? '',
      path: url.pathname,
      query: Object.fromEntries(url.searchParams),
      headers: conceal(request.headers) as Record<string, string>,
      body: conceal(body),
      status: 0,
    };
    response.on('finish', () => {
      seen.status = response.statusCode;
    });
    this.requests.push(seen);
  }
}

const escapePattern = (text: string) => text.replace(/[\\^$.*+?()[\]{}|/-]/g, '\\$&');

/** Aborts when whoever asked no longer listens. */
export function goneSignal(response: ServerResponse): AbortSignal {
  const gone = new AbortController();
  response.on('close', () => gone.abort());
  return gone.signal;
}

const secretNames = /authorization|cookie|password|^token$|_token$|p8|p12|keystore|service_account/i;

/** Secrets keep only their last characters, enough to tell one from another; pictures are cut. */
function conceal(value: unknown): unknown {
  if (typeof value === 'string') return value.length > 200_000 ? `${value.slice(0, 200_000)}…` : value;
  if (Array.isArray(value)) return value.map(conceal);
  if (typeof value !== 'object' || value === null) return value;
  return Object.fromEntries(
    Object.entries(value).map(([name, entry]) => [
      name,
      secretNames.test(name) && typeof entry === 'string'
        ? `…${entry.length > 12 ? entry.slice(-6) : ''}`
        : conceal(entry),
    ]),
  );
}
