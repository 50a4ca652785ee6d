import { once } from 'node:events';
import { createServer } from 'node:net';
import { errorCode } from '../../../common/files/writing/replace-file.ts';

const mostTries = 200;
const probeMs = 400;

/** Given to a server that may not have opened it yet. */
const claimed = new Set<number>();

export interface KeptPorts {
  /** Taken before all others, unless another product keeps it. */
  own?: number;
  /** The one that the project itself wanted as it got its own. */
  usual?: number;
  others: readonly number[];
}

/** A port that nobody uses. It stays claimed until `releasePort`, so that two starts never get the same. */
export async function findFreePort(
  first: number,
  { own, others }: KeptPorts = { others: [] },
): Promise<number> {
  if (own !== undefined && !others.includes(own) && (await claim(own))) return own;
  for (let port = first, tries = 0; tries < mostTries; port++) {
    if (others.includes(port)) continue;
    if (await claim(port)) return port;
    tries += 1;
  }
  throw new Error('no free port');
}

async function claim(port: number): Promise<boolean> {
  if (claimed.has(port)) return false;
  claimed.add(port);
  if (await isFree(port)) return true;
  claimed.delete(port);
  return false;
}

export const releasePort = (port: number): void => void claimed.delete(port);

/** Some systems let a port be opened on all addresses while another program holds it on one of them. */
async function isFree(port: number): Promise<boolean> {
  for (const host of [undefined, '127.0.0.1', '::1']) {
    if (!(await canListen(port, host))) return false;
  }
  return !(await answers(port));
}

async function canListen(port: number, host?: string): Promise<boolean> {
  const server = createServer();
  try {
    server.listen({ port, host });
    await once(server, 'listening');
    server.close();
    await once(server, 'close');
    return true;
  } catch (error) {
    // Without IPv6 nobody else can hold the port there.
    return errorCode(error) === 'EADDRNOTAVAIL' || errorCode(error) === 'EAFNOSUPPORT';
  }
}

const answers = (port: number): Promise<boolean> =>
  fetch(`http://127.0.0.1:${port}/`, { signal: AbortSignal.timeout(probeMs), redirect: 'manual' }).then(
    () => true,
    () => false,
  );
