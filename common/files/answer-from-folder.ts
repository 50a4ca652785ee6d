import { createReadStream } from 'node:fs';
import { realpath, stat } from 'node:fs/promises';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { join, relative, resolve, sep } from 'node:path';
import { pipeline } from 'node:stream/promises';
import { contentTypeOf } from './names/content-type.ts';
import { isBelow } from './path-inside.ts';

type Wanted = { path: string } | { status: 400 | 403 | 404 };

interface Answering {
  log?(line: string): void;
  /** Whether a file that isn't hidden may be read. */
  isOpen?(file: string): Promise<boolean>;
}

/** Answers a request with a file of a static site. */
export async function answerFromFolder(
  root: string,
  { url = '/' }: IncomingMessage,
  response: ServerResponse,
  { log, isOpen }: Answering = {},
): Promise<void> {
  const wanted = locate(root, url);
  const file = 'path' in wanted ? await findFile(wanted.path) : undefined;
  if (file && (await isPublic(root, file)) && ((await isOpen?.(file)) ?? true)) {
    response.writeHead(200, { 'content-type': contentTypeOf(file), 'cache-control': 'no-store' });
    return pipeline(createReadStream(file), response);
  }
  const status = 'status' in wanted ? wanted.status : 404;
  if (status !== 404) {
    response.writeHead(status).end();
    return;
  }
  log?.(`[static] 404 ${url.split('?')[0]}`);
  response.writeHead(404, { 'content-type': 'text/plain' }).end('Not found');
}

/** Where a request leads. Whatever a project hides, such as its secrets and its history, is hidden here too. */
function locate(root: string, url: string): Wanted {
  const way = decoded(url.split('?')[0] ?? '');
  if (way === undefined || way.includes('\0')) return { status: 400 };
  const path = join(root, way);
  if (resolve(path) !== resolve(root) && !isBelow(root, path)) return { status: 403 };
  return way.split(/[\\/]/).some(isHidden) ? { status: 404 } : { path };
}

function decoded(text: string): string | undefined {
  try {
    return decodeURIComponent(text);
  } catch {
    return undefined;
  }
}

const isHidden = (part: string): boolean => /^\.(?!\.?$)/.test(part) && part !== '.well-known';

/** A link, or a short name on Windows, may lead to something hidden or out of the folder. */
async function isPublic(root: string, file: string): Promise<boolean> {
  const [home, target] = await Promise.all([realpath(root), realpath(file)]);
  return isBelow(home, target) && !relative(home, target).split(sep).some(isHidden);
}

/** A folder stands for its index page, a name without an ending for the page of that name. */
async function findFile(path: string): Promise<string | undefined> {
  const found = await stat(path).catch(() => undefined);
  const candidate = found?.isFile() ? path : found?.isDirectory() ? join(path, 'index.html') : `${path}.html`;
  if (candidate === path) return path;
  return (await stat(candidate).catch(() => undefined))?.isFile() ? candidate : undefined;
}
