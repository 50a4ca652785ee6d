import { createServer, type Server } from 'node:http';
import { json } from 'node:stream/consumers';
import { type HostingProvider, hostingProviders } from '../../shared/records/publishing/push-key.ts';
import type { Backend, HostAnswer, HostCall } from './backends.ts';
import { railway } from './railway.ts';
import { vercel } from './vercel.ts';

function rightsOf(authorization = ''): HostCall['may'] {
  const token = /^Bearer (.+)$/.exec(authorization)?.[1];
  if (!token || token.startsWith('wrong')) return 'nothing';
  return token.startsWith('read') ? 'read' : 'write';
}

const hosts: Record<HostingProvider, (all: Backend[], call: HostCall) => HostAnswer> = { railway, vercel };

/** The few calls of each host that bring a push key to a backend, below the host's name. */
export function hostsServer(backendsAt: (host: HostingProvider) => Backend[]): Server {
  return createServer(async (request, response) => {
    const [, name, path = ''] = /^\/(\w+)(.*)$/.exec(request.url ?? '') ?? [];
    const host = hostingProviders.find((one) => one === name);
    const call: HostCall = {
      method: request.method ?? 'GET',
      url: URL.parse(`http://host${path}`) ?? new URL('http://host'),
      body: await json(request).catch(() => undefined),
      may: rightsOf(request.headers.authorization),
    };
    const [status, answer] = host ? hosts[host](backendsAt(host), call) : [404, {}];
    response.writeHead(status, { 'content-type': 'application/json' }).end(JSON.stringify(answer));
  });
}
