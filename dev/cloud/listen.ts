import { once } from 'node:events';
import type { AddressInfo, Server } from 'node:net';

/** Listens to this computer only and answers the port; 0 takes any free one. */
export async function listen(server: Server, port: number): Promise<number> {
  await once(server.listen(port, '127.0.0.1'), 'listening');
  return (server.address() as AddressInfo).port;
}
