import { fieldOf } from '../../shared/as-object.ts';
import type { Backend, HostAnswer, HostCall } from './backends.ts';

const refused = (status: number, message: string): HostAnswer => [status, { error: { message } }];
const states = { success: 'READY', failure: 'ERROR', never: 'BUILDING' };

/** A list never shows the values. */
const entriesOf = ({ variables }: Backend) =>
  Object.keys(variables).map((key) => ({ id: key, key, target: ['production'] }));

function asProject(backend: Backend) {
  const [org, repo] = backend.repo?.split('/') ?? [];
  return { id: backend.id, name: backend.name, link: { org, repo }, env: entriesOf(backend) };
}

/** A team's projects are found only in its scope. */
export function vercel(all: Backend[], { method, url, body, may }: HostCall): HostAnswer {
  if (may === 'nothing' || (may === 'read' && method !== 'GET')) return refused(403, 'Not authorized');
  const { pathname, searchParams: query } = url;
  const backends = all.filter(({ teamId }) => (teamId ?? null) === query.get('teamId'));
  const [, version, kind, projectId, , entry] = pathname.split('/');
  const call = `${method} ${version} ${kind}`;
  if (call === 'GET v2 teams')
    return [200, { teams: [...new Set(all.flatMap(({ teamId }) => teamId ?? []))].map((id) => ({ id })) }];
  if (pathname === '/v9/projects') return [200, { projects: backends.map(asProject) }];

  const named = projectId ?? query.get('projectId') ?? fieldOf(body, 'deploymentId');
  const backend = backends.find(({ id }) => id === named);
  if (!backend) return refused(404, 'Project not found');
  switch (call) {
    case 'GET v9 projects':
      return [200, { envs: entriesOf(backend) }];
    case 'GET v1 projects':
      return [200, backend.unreadable ? {} : { value: backend.variables[entry ?? ''] }];
    case 'POST v10 projects':
      for (const one of [body].flat()) {
        const key = String(fieldOf(one, 'key'));
        if (key in backend.variables && !query.has('upsert')) return refused(409, `${key} already exists`);
        backend.variables[key] = String(fieldOf(one, 'value'));
      }
      return [201, {}];
    case 'GET v6 deployments': {
      const deployment = {
        uid: backend.id,
        name: backend.name,
        readyState: states[backend.ending ?? 'success'],
      };
      return [
        200,
        { deployments: backend.deployments.slice(0, 1).map((created) => ({ ...deployment, created })) },
      ];
    }
    case 'POST v13 deployments':
      backend.deployments.unshift(Date.now());
      return [200, {}];
    default:
      return refused(404, 'Not found');
  }
}
