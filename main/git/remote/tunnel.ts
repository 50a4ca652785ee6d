import { once } from 'node:events';
import { createServer } from 'node:http';
import { type AddressInfo, connect } from 'node:net';

/**
 * The git library doesn't tell how a transfer goes on. So it goes through this door, which leads to one host only and
 * tells of all that passes, without being able to read it. Answers the address for the library's proxy.
 */
export async function openTunnel(host: URL, passes: () => void): Promise<string> {
  const port = Number(host.port) || 443;
  const server = createServer().unref();
  server.on('connect', (request, near, head) => {
    if (request.url !== `${host.hostname}:${port}`) return near.destroy();
    const far = connect(port, host.hostname.replace(/^\[|\]$/g, ''), () => {
      near.write('HTTP/1.1 200 Connection established\r\n\r\n');
      far.write(head);
      near.pipe(far).pipe(near);
    });
    near.on('data', passes).on('error', () => far.destroy());
    far.on('data', passes).on('error', () => near.destroy());
  });
  server.listen(0, '127.0.0.1');
  await once(server, 'listening');
  return `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
}
