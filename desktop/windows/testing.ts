import { mkdtemp, rm } from 'node:fs/promises';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { siteAddress } from './site-address.ts';

/** A folder that is gone at the end of the test or suite. */
export async function temporaryFolder() {
  const path = await mkdtemp(join(tmpdir(), 'tova-desktop-'));
  const remove = () => rm(path, { recursive: true, force: true, maxRetries: 20 });
  return { path, remove };
}

export interface TestSite {
  origin: string;
  /** Paths asked for so far. */
  asked: string[];
  close(): void;
}

/** A web server of this computer, as a preview is. */
export async function serveSite(
  answer: (request: IncomingMessage, response: ServerResponse) => string | Buffer | undefined,
): Promise<TestSite> {
  const asked: string[] = [];
  const server = createServer((request, response) => {
    asked.push(request.url ?? '');
    response.setHeader('content-type', 'text/html; charset=utf-8');
    response.end(answer(request, response));
  });
  await new Promise<void>((resolve) => server.listen(0, resolve));
  const { port } = server.address() as AddressInfo;
  return {
    origin: siteAddress('shop', port),
    asked,
    close() {
      server.close();
      server.closeAllConnections();
    },
  };
}
