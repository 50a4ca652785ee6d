import { once } from 'node:events';
import { createServer, type IncomingMessage, request as requestFrom, type ServerResponse } from 'node:http';
import { type AddressInfo, connect } from 'node:net';
import type { Duplex } from 'node:stream';
import { withPlainAddresses } from '../../../../desktop/windows/site-address.ts';
import { devNoisePattern, isWrite, originOf } from '../addresses.ts';
import { holdBackData } from './hold-back-data.ts';

export interface ReadOnlyGate {
  /** To be used as a proxy. */
  address: string;
  close(): void;
}

/**
 * A proxy that leads to one server and lets nothing be written there. A page's own hooks see neither what shared
 * workers ask nor web sockets; nothing gets past this one.
 */
export async function openReadOnlyGate(origin: string, onBlocked: () => void): Promise<ReadOnlyGate> {
  const { host } = new URL(origin);
  const { hostname, port: givenPort } = new URL(withPlainAddresses(origin));
  const target = { host: hostname.replace(/^\[|\]$/g, ''), port: Number(givenPort || 80) };
  const sockets = new Set<Duplex>();

  const refuse = (socket: Duplex) => {
    onBlocked();
    socket.destroy();
  };
  /** Within a tunnel only the path is given. */
  const urlOf = (request: IncomingMessage) => new URL(request.url ?? '/', origin).href;

  function answer(request: IncomingMessage, response: ServerResponse): void {
    const { method = 'GET', headers } = request;
    const url = urlOf(request);
    if (originOf(url) !== origin || isWrite({ method, url, headers })) {
      refuse(request.socket);
      return;
    }
    const { pathname, search } = new URL(url);
    const forwarded = requestFrom({ ...target, method, path: pathname + search, headers }, (from) => {
      response.writeHead(from.statusCode ?? 502, from.statusMessage, from.rawHeaders);
      from.pipe(response);
      from.on('error', () => response.destroy());
    });
    forwarded.on('error', () => response.destroy());
    response.on('close', () => forwarded.destroy());
    request.pipe(forwarded);
  }

  /** The product may listen to its server; only the development server's own connection may talk. */
  function join(request: IncomingMessage, socket: Duplex, head: Buffer): void {
    const lines = request.rawHeaders.flatMap((name, index, all) =>
      index % 2 === 0 ? [`${name}: ${all[index + 1]}`] : [],
    );
    const server = connect(target);
    const isOwn =
      devNoisePattern.test(urlOf(request)) || /^vite-/.test(request.headers['sec-websocket-protocol'] ?? '');
    server.write([`GET ${request.url} HTTP/1.1`, ...lines, '', ''].join('\r\n'));
    if (head.length > 0) socket.unshift(head);
    server.pipe(socket);
    if (isOwn) socket.pipe(server);
    else socket.pipe(holdBackData(() => refuse(socket))).pipe(server);
    server.on('error', () => socket.destroy());
    socket.on('error', () => server.destroy());
    socket.on('close', () => server.destroy());
  }

  const gate = createServer(answer);
  gate.on('upgrade', join);
  // Web sockets ask for a tunnel first. What comes through it is read like any other request.
  gate.on('connect', (request: IncomingMessage, socket: Duplex) => {
    const isInside = request.url === `${target.host}:${target.port}` || request.url === host;
    if (!isInside) return refuse(socket);
    socket.write('HTTP/1.1 200 Connection Established\r\n\r\n');
    gate.emit('connection', socket);
  });
  gate.on('connection', (socket: Duplex) => {
    sockets.add(socket);
    socket.on('close', () => sockets.delete(socket));
  });
  gate.listen(0, '127.0.0.1');
  await once(gate, 'listening');
  return {
    address: `http://127.0.0.1:${(gate.address() as AddressInfo).port}`,
    close() {
      gate.close();
      for (const socket of sockets) socket.destroy();
    },
  };
}
