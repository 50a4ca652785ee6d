import { spawn } from 'node:child_process';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { type HostedRepositories, serverEnv } from './repositories.ts';

const gitPath = /^\/([^/]+\/[^/]+)\.git\/(info\/refs|git-upload-pack|git-receive-pack)$/;

/** Answers git's own requests, and says whether this was one. */
export function serveGit(
  all: HostedRepositories,
  url: URL,
  request: IncomingMessage,
  response: ServerResponse,
): boolean {
  const [, name, action] = gitPath.exec(url.pathname) ?? [];
  if (!name) return false;
  const service = action === 'info/refs' ? url.searchParams.get('service') : action;
  const status = judge(all, name, service !== 'git-upload-pack', tokenOf(request));
  if (status === 200)
    runBackend(all.folder, { path: url.pathname, service: service ?? '' }, request, response);
  else response.writeHead(status, status === 401 ? { 'www-authenticate': 'Basic realm="git"' } : {}).end();
  return true;
}

function tokenOf({ headers }: IncomingMessage): string | undefined {
  const basic = /^Basic (.+)/.exec(headers.authorization ?? '')?.[1];
  return (
    basic &&
    Buffer.from(basic, 'base64')
      .toString()
      .replace(/^[^:]*:/, '')
  );
}

/** Whoever may not read a repository doesn't learn that it exists. */
function judge(all: HostedRepositories, name: string, writes: boolean, token?: string): number {
  const readsPublic = !writes && all.isPublic(name);
  if (!token) return readsPublic ? 200 : 401;
  const grant = all.grantOf(token);
  if (!grant) return 401;
  if (readsPublic) return 200;
  if (!all.has(name) || !`${name}/`.startsWith(`${grant.scope}/`)) return all.isPublic(name) ? 403 : 404;
  return writes && grant.readOnly ? 403 : 200;
}

function runBackend(
  folder: string,
  { path, service }: { path: string; service: string },
  request: IncomingMessage,
  response: ServerResponse,
): void {
  const { headers } = request;
  const backend = spawn('git', ['http-backend'], {
    stdio: ['pipe', 'pipe', 'ignore'],
    env: {
      ...serverEnv(folder),
      GIT_PROJECT_ROOT: folder,
      GIT_HTTP_EXPORT_ALL: '1',
      GIT_PROTOCOL: headers['git-protocol']?.toString(),
      REMOTE_USER: 'token',
      REQUEST_METHOD: request.method,
      PATH_INFO: path,
      QUERY_STRING: new URLSearchParams({ service }).toString(),
      CONTENT_TYPE: headers['content-type'],
      HTTP_CONTENT_ENCODING: headers['content-encoding'],
    },
  });
  backend.on('error', () => response.destroy());
  backend.stdin.on('error', () => {});
  request.pipe(backend.stdin);
  // Git's programs end when their pipes do.
  response.on('close', () => {
    backend.stdin.destroy();
    backend.stdout.destroy();
  });

  let start = Buffer.alloc(0);
  const readHead = (chunk: Buffer) => {
    start = Buffer.concat([start, chunk]);
    const end = start.indexOf('\r\n\r\n');
    if (end < 0) return;
    const lines = start.toString('latin1', 0, end).split('\r\n');
    const { Status = '200', ...fields } = Object.fromEntries(lines.map((line) => line.split(/: (.*)/, 2)));
    response.writeHead(Number.parseInt(Status, 10), fields).write(start.subarray(end + 4));
    backend.stdout.off('data', readHead).pipe(response);
  };
  backend.stdout.on('data', readHead).on('end', () => response.headersSent || response.destroy());
}
