/**
 * Requests of the development server and its bundler themselves. The names that a product may well use for its
 * own interface count only at the root.
 */
export const devNoisePattern =
  /^https?:\/\/[^/?#]+(?:\/(?:symbolicate|logs|hot|message)|[^?#]*\/(?:__nextjs_original-stack-frames?|_next\/(?:webpack-)?hmr))(?=[?/#]|$)/;

/** Served by this computer or one in the same network. */
export const localNetworkUrl =
  /^https?:\/\/(?:(?:[a-z\d-]+\.)*localhost|127\.0\.0\.1|10(?:\.\d+){3}|192\.168(?:\.\d+){2}|172\.(?:1[6-9]|2\d|3[01])(?:\.\d+){2})(?::\d+)?\//i;

/** Requests whose failure says nothing about the product. */
export const ignoredRequestPattern = /\/favicon\.ico|\/api\/billing\//;

const reading = new Set(['GET', 'HEAD', 'OPTIONS']);

/** Whether a request may change something on the server. */
export function isWrite(request: {
  method: string;
  url: string;
  headers: Record<string, unknown>;
  kind?: string;
}): boolean {
  if (reading.has(request.method)) return false;
  // Forms and server actions post to the address of their page, whatever it is called.
  const fromPage =
    request.kind === 'Document' ||
    Object.keys(request.headers).some((name) => name.toLowerCase() === 'next-action');
  return fromPage || !devNoisePattern.test(request.url);
}

export const originOf = (url: string): string | undefined => URL.parse(url)?.origin;
