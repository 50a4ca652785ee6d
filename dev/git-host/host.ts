import type { IncomingMessage, ServerResponse } from 'node:http';
import { createServer } from 'node:https';
import { listen } from '../cloud/http/listen.ts';
import { makeCertificate } from './certificate.ts';
import { serveGit } from './git-backend.ts';
import { GithubStandIn } from './github.ts';
import { HostedRepositories } from './repositories.ts';

export interface GitHostOptions {
  /** Where the repositories lie. */
  folder: string;
  /** When it is taken, or none is named, any free one serves. */
  port?: number;
  now?(): number;
  /** Sees each request first, and answers true when it has dealt with it. */
  intercept?(request: IncomingMessage, response: ServerResponse): boolean;
}

export type GitHost = Awaited<ReturnType<typeof startGitHost>>;

/** A git host on this computer: the git program behind TLS, closed to all who have no token. */
export async function startGitHost({ folder, port = 0, now = Date.now, intercept }: GitHostOptions) {
  const repositories = new HostedRepositories(folder, now);
  const github = new GithubStandIn(repositories, now);
  const { key, cert } = makeCertificate();
  const server = createServer({ key, cert }).unref();
  // By name: the git library matches no certificate to a numeric address.
  const url = `https://localhost:${await listen(server, port).catch(() => listen(server, 0))}`;

  async function answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const asked = new URL(url + request.url);
    if (intercept?.(request, response) || serveGit(repositories, asked, request, response)) return;
    const { status, body } = await github.answer(asked, request);
    response.writeHead(status, { 'content-type': 'application/json' }).end(JSON.stringify(body));
  }
  server.on('request', (request, response) => answer(request, response).catch(() => response.destroy()));

  return {
    url,
    certificate: cert,
    repositories,
    github,
    addressOf: (name: string) => `${url}/${name}.git`,
    close: () =>
      new Promise<void>((resolve) => {
        server.close(() => resolve());
        server.closeAllConnections();
      }),
  };
}
