import { createServer, type Server } from 'node:http';
import { json } from 'node:stream/consumers';
import type { HostingProvider } from '../../shared/records/publishing/push-key.ts';
import type { Backend, HostCall } from './backends.ts';
import { railway } from './railway.ts';
import { vercel } from './vercel.ts';

function rightsOf(authorization = ''): HostCall['may'] {
  const token = /^Bearer (.+)$/.exec(authorization)?.[1];
  if (!token || token.startsWith('wrong')) return 'nothing';
  return token.startsWith('read') ? 'read' : 'write';
}

/** The few calls of Railway and Vercel that bring a push key to a backend, told apart by their paths. */
export function hostsServer(backendsAt: Record<HostingProvider, () => Backend[]>): Server {
  return createServer(async (request, response) => {
    const call: HostCall = {
      method: request.method ?? 'GET',
      url: URL.parse(`http://host${request.url}`) ?? new URL('http://host'),
      body: await json(request).catch(() => undefined),
      may: rightsOf(request.headers.authorization),
    };
    const [status, answer] =
      call.url.pathname === '/graphql/v2'
        ? railway(backendsAt.railway(), call)
        : vercel(backendsAt.vercel(), call);
    response.writeHead(status, { 'content-type': 'application/json' }).end(JSON.stringify(answer));
  });
}
