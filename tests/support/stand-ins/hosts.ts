import { afterAll } from 'vitest';
import { listen } from '../../../dev/cloud/http/listen.ts';
import { hostAddresses } from '../../../dev/hosts/addresses.ts';
import type { Backend } from '../../../dev/hosts/backends.ts';
import { hostsServer } from '../../../dev/hosts/server.ts';
import type { HostingProvider } from '../../../shared/records/publishing/push-key.ts';

export const backend = (name: string, more: Partial<Backend> = {}): Backend => ({
  id: name,
  name,
  variables: {},
  deployments: [0],
  ...more,
});

/** For the tests of a file: Railway and Vercel, with whatever is put into `accounts`. */
export async function startHosts() {
  const accounts: Record<HostingProvider, Backend[]> = { railway: [], vercel: [] };
  const server = hostsServer((host) => accounts[host]);
  const url = `http://127.0.0.1:${await listen(server, 0)}`;
  afterAll(() => server.close().closeAllConnections());
  return { accounts, addresses: hostAddresses(url) };
}
