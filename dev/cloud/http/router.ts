import type { IncomingHttpHeaders, IncomingMessage, ServerResponse } from 'node:http';
import type { Spoken } from './language.ts';

export interface Call {
  /** The path that the whole cloud lies below, without a last slash: every link of a page begins with it. */
  home: string;
  /** Below `home`. */
  path: string;
  /** The named segments of the route, such as `appId`. */
  params: Record<string, string>;
  query: URLSearchParams;
  headers: IncomingHttpHeaders;
  locale: Spoken;
  /** The JSON object or form that came along; empty for everything else. */
  body: Record<string, unknown>;
  request: IncomingMessage;
  response: ServerResponse;
}

/** What a handler returns is sent as JSON; nothing becomes `{}`, and a `Reply` goes out as it stands. */
export type Handler = (call: Call) => unknown;
export type Routes = Record<string, Handler>;

export class Reply {
  readonly status: number;
  readonly headers: Record<string, string>;
  readonly body: string | Uint8Array;

  constructor(status: number, headers: Record<string, string>, body: string | Uint8Array = '') {
    this.status = status;
    this.headers = headers;
    this.body = body;
  }
}

export const json = (value: unknown, status = 200, headers: Record<string, string> = {}): Reply =>
  new Reply(status, { 'content-type': 'application/json', ...headers }, JSON.stringify(value));

export const redirect = (location: string, headers: Record<string, string> = {}): Reply =>
  new Reply(303, { location, ...headers });

/** Returned by a handler that has written its answer piece by piece. */
export const written = Symbol('written');

export type Said = Record<Spoken, string>;

/** A refusal in words for the person, in the language they read. */
export class Refusal extends Error {
  readonly status: number;
  readonly said: Said | string;
  readonly code?: string;
  readonly data?: unknown;
  readonly headers: Record<string, string>;

  constructor(
    status: number,
    said: Said | string,
    more: { code?: string; data?: unknown; headers?: Record<string, string> } = {},
  ) {
    super(typeof said === 'string' ? said : said.en);
    this.status = status;
    this.said = said;
    this.code = more.code;
    this.data = more.data;
    this.headers = more.headers ?? {};
  }

  textIn(locale: Spoken): string {
    return typeof this.said === 'string' ? this.said : this.said[locale];
  }
}

export const notFound = () =>
  new Refusal(404, {
    zh: '没有找到，可能已经删除了',
    en: "This isn't there. It may have been deleted",
    id: 'Tidak ditemukan. Mungkin sudah dihapus',
  });

interface Route {
  method: string;
  segments: string[];
  handler: Handler;
}

/** Finds the handler of `GET /api/apps/:appId` and the like; the first match wins, `*` takes the rest. */
export function makeRouter(tables: Routes[]) {
  const routes: Route[] = tables.flatMap((table) =>
    Object.entries(table).map(([key, handler]) => {
      const [method = '', path = ''] = key.split(' ');
      return { method, segments: path.split('/'), handler };
    }),
  );
  return (method: string, path: string): { handler: Handler; params: Record<string, string> } | null => {
    const parts = path.split('/');
    for (const route of routes) {
      const params = route.method === method ? matchSegments(route.segments, parts) : null;
      if (params) return { handler: route.handler, params };
    }
    return null;
  };
}

function matchSegments(pattern: string[], parts: string[]): Record<string, string> | null {
  const params: Record<string, string> = {};
  for (const [index, segment] of pattern.entries()) {
    if (segment === '*') return { ...params, rest: parts.slice(index).map(decodeSegment).join('/') };
    const part = parts[index];
    if (part === undefined) return null;
    if (segment.startsWith(':')) params[segment.slice(1)] = decodeSegment(part);
    else if (segment !== part) return null;
  }
  return parts.length === pattern.length ? params : null;
}

function decodeSegment(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
}

/** A text field of a request, trimmed; empty when it is missing or something else. */
export function textOf(value: unknown): string {
  return typeof value === 'string' ? value.trim() : '';
}
