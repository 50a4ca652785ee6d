import { randomInt } from 'node:crypto';
import { once } from 'node:events';
import type { AddressInfo, Server } from 'node:net';

/** Listens to this computer only and answers the port; 0 takes any free one. */
export async function listen(server: Server, port: number): Promise<number> {
  await once(server.listen(port, '127.0.0.1'), 'listening');
  return (server.address() as AddressInfo).port;
}

/**
 * For an address that is handed out and should last: the port of last time, else a free one below those that the
 * system gives away by itself.
 */
export async function listenAgain(server: Server, lastPort?: number): Promise<number> {
  const anyPort = () => randomInt(20_000, 32_000);
  for (const port of [lastPort ?? anyPort(), anyPort(), anyPort()]) {
    const listening = await listen(server, port).catch(() => undefined);
    if (listening) return listening;
  }
  return listen(server, 0);
}
