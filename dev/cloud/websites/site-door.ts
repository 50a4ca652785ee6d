import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import { listenAgain } from '../http/listen.ts';
import { sendNotice } from './notices.ts';

/** One deployment, as visitors get it. */
export interface Site {
  answer(request: IncomingMessage, response: ServerResponse): Promise<void> | void;
  stop?(): Promise<void>;
}

/** An app's address on this computer. It stays while one deployment takes the place of another. */
export class SiteDoor {
  readonly #server = createServer((request, response) => void this.#answer(request, response));
  readonly #ownDomain: () => string | undefined;
  #site: Site;

  constructor(site: Site, ownDomain: () => string | undefined) {
    this.#site = site;
    this.#ownDomain = ownDomain;
  }

  open(lastPort?: number): Promise<number> {
    return listenAgain(this.#server, lastPort);
  }

  async show(site: Site): Promise<void> {
    const former = this.#site;
    this.#site = site;
    await former.stop?.();
  }

  async close(): Promise<void> {
    this.#server.close();
    this.#server.closeAllConnections();
    await this.#site.stop?.();
  }

  async #answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
    // A page of the internet could point a name of its own at this computer.
    const name = request.headers.host?.replace(/:\d+$/, '') ?? '';
    if (!['localhost', '127.0.0.1', this.#ownDomain()].includes(name))
      return void response.writeHead(421).end();
    try {
      await this.#site.answer(request, response);
    } catch {
      if (response.headersSent) response.destroy();
      else sendNotice(request, response, 'down');
    }
  }
}
