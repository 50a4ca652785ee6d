import { hash } from 'node:crypto';
import { once } from 'node:events';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import type { Duplex } from 'node:stream';
import { createWindows } from '../../../desktop/windows/create-windows.ts';
import { siteAddress } from '../../../desktop/windows/site-address.ts';
import { temporaryFolder } from '../../../desktop/windows/testing.ts';
import type { Windows } from '../../../desktop/windows.ts';

type Answer = string | ((request: IncomingMessage, response: ServerResponse) => void);

/** The real browser, with a profile that is gone afterwards. */
export async function openBrowser(): Promise<{ windows: Windows; close(): Promise<void> }> {
  const folder = await temporaryFolder();
  const windows = createWindows({ profiles: folder.path, languages: ['zh-CN'] });
  return {
    windows,
    async close() {
      await windows.closeAll();
      await folder.remove();
    },
  };
}

/** A small product with its server. A path with `.js` is a script, others are pages. */
export async function serveSite(answers: Record<string, Answer>) {
  /** Everything that could have changed something: requests, and what was said through web sockets. */
  const written: string[] = [];
  const server = createServer((request, response) => {
    const { method = '', url = '' } = request;
    if (method !== 'GET') written.push(`${method} ${url}`);
    const answer = answers[url.split('?')[0] ?? ''];
    response.setHeader('content-type', url.includes('.js') ? 'text/javascript' : 'text/html; charset=utf-8');
    if (typeof answer === 'function') answer(request, response);
    else if (answer === undefined) response.writeHead(404).end();
    else response.end(answer);
  });
  server.on('upgrade', (request, socket: Duplex) => {
    socket.on('error', () => {});
    // Frames from 8 on only keep or close the connection.
    socket.on('data', ([first = 0]: Buffer) => {
      if ((first & 15) < 8) written.push(`socket ${request.url}`);
    });
    socket.write(acceptSocket(request));
    // One frame with the text "hi".
    socket.write(Buffer.from([0x81, 2, 0x68, 0x69]));
  });
  server.listen(0);
  await once(server, 'listening');
  return {
    origin: siteAddress('shop', (server.address() as AddressInfo).port),
    written,
    close() {
      server.close();
      server.closeAllConnections();
    },
  };
}

function acceptSocket(request: IncomingMessage): string {
  const key = `${request.headers['sec-websocket-key']}258EAFA5-E914-47DA-95CA-C5AB0DC85B11`;
  const accept = hash('sha1', key, 'base64');
  return `HTTP/1.1 101 Switching Protocols\r\nUpgrade: websocket\r\nConnection: Upgrade\r\nSec-WebSocket-Accept: ${accept}\r\n\r\n`;
}
