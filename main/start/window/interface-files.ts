import { readFile } from 'node:fs/promises';
import { join, normalize } from 'node:path';
import { pathExists } from '../../../common/files/walk-files.ts';
import { appOrigin } from '../../../desktop/windows/app-origin.ts';
import type { WebAnswer, WebRequest } from '../../../desktop/windows.ts';
import { projectFileOrigin } from '../../../shared/products/project-file.ts';

/** Own code only; pictures and previews may come from elsewhere, but nothing else can be loaded or reached. */
const policy = (cloudUrl: string) =>
  [
    "default-src 'none'",
    "script-src 'self'",
    "style-src 'self' 'unsafe-inline'",
    "font-src 'self'",
    `img-src 'self' data: blob: https: ${projectFileOrigin} ${new URL(cloudUrl).origin}`,
    `media-src 'self' blob: ${projectFileOrigin}`,
    `connect-src 'self' ${projectFileOrigin}`,
    `frame-src http://localhost:* http://*.localhost:* http://127.0.0.1:* ${projectFileOrigin} blob:`,
    "base-uri 'none'",
    "form-action 'none'",
    "object-src 'none'",
    "frame-ancestors 'none'",
  ].join('; ');

export type Serve = (request: WebRequest) => Promise<WebAnswer | undefined>;

/** Writes into the page what it begins with. */
type FillPage = (html: string) => Promise<string>;

/** Answers the window's page with the built interface in `folder`. A local cloud shows its pictures without https. */
export function serveInterface(folder: string, cloudUrl: string, fillPage: FillPage): Serve {
  const pageHeaders = { 'content-security-policy': policy(cloudUrl), 'cache-control': 'no-store' };
  return async ({ url, method }) => {
    const { origin, pathname } = new URL(url);
    if (origin !== appOrigin || method !== 'GET') return undefined;
    if (pathname === '/') {
      const headers = { ...pageHeaders, 'content-type': 'text/html; charset=utf-8' };
      return { headers, body: await fillPage(await readFile(join(folder, 'index.html'), 'utf8')) };
    }
    const path = normalize(decodeURIComponent(pathname)).replace(/^[\\/]+/, '');
    const file = join(folder, path);
    if (path.startsWith('..') || !(await pathExists(file))) return { status: 404, body: 'not found' };
    return { headers: { 'cache-control': 'no-cache' }, body: { file } };
  };
}

/** While the interface is being worked on: hands the page's requests to a development server. */
export function serveFromServer(address: string, fillPage: FillPage): Serve {
  return async ({ url, method, headers }) => {
    const { origin, pathname, search } = new URL(url);
    if (origin !== appOrigin) return undefined;
    const answer = await fetch(new URL(pathname + search, address), { method, headers });
    return {
      status: answer.status,
      headers: { 'content-type': answer.headers.get('content-type') ?? 'text/plain' },
      body:
        pathname === '/' ? await fillPage(await answer.text()) : new Uint8Array(await answer.arrayBuffer()),
    };
  };
}
