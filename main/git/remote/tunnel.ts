import { once } from 'node:events';
import { createServer } from 'node:http';
import { type AddressInfo, connect } from 'node:net';
import { pipeline } from 'node:stream';

/**
 * Gives `work` the address of a proxy on this computer, which passes on encrypted bytes to the repository's host and
 * port, and to nothing else. The git library would follow a redirect to another port with the token, and would wait
 * for ever on a remote that has fallen silent.
 */
export async function throughTunnel<T>(
  address: string,
  silenceMs: number,
  work: (proxy: string) => Promise<T>,
): Promise<T> {
  const { hostname, port } = new URL(address);
  const target = { host: hostname.replace(/^\[|\]$/g, ''), port: Number(port || 443) };
  /** The library knows only that its connection has ended. */
  let trouble: Error | undefined;
  const server = createServer((_request, response) => response.destroy());
  server.on('connect', ({ url }, near) => {
    if (url !== `${hostname}:${target.port}`) {
      trouble = new Error('the repository leads on to another address');
      return near.destroy();
    }
    const far = connect({ ...target, timeout: silenceMs });
    far.on('timeout', () => far.destroy(new Error('the repository stopped answering')));
    far.on('error', (error) => {
      trouble = error;
    });
    near.write('HTTP/1.1 200 OK\r\n\r\n');
    pipeline(near, far, near, () => {});
  });
  await once(server.listen(0, '127.0.0.1'), 'listening');
  const own = server.address() as AddressInfo;
  try {
    return await work(`http://127.0.0.1:${own.port}`);
  } catch (error) {
    throw trouble ?? error;
  } finally {
    server.close();
  }
}
