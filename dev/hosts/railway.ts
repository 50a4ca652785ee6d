import { asObject, fieldOf } from '../../shared/as-object.ts';
import type { Backend, HostAnswer, HostCall } from './backends.ts';

const edges = (nodes: object[]) => ({ edges: nodes.map((node) => ({ node })) });
const data = (fields: object): HostAnswer => [200, { data: fields }];
const refused = (message: string): HostAnswer => [200, { errors: [{ message }], data: null }];
const environments = ['staging', 'production'].map((name) => ({ id: `${name}-id`, name }));
const production = 'production-id';
const statuses = { success: 'SUCCESS', failure: 'CRASHED', never: 'BUILDING' };

const asProject = ({ id, name, repo }: Backend) => ({
  id: `project-${id}`,
  name,
  environments: edges(environments),
  services: edges([{ id, name, serviceInstances: edges([{ environmentId: production, source: { repo } }]) }]),
});

/** Knows each query by the field that it asks for. Only production has variables. */
export function railway(backends: Backend[], { body, may }: HostCall): HostAnswer {
  const query = String(fieldOf(body, 'query'));
  const given = asObject(fieldOf(body, 'variables')) ?? {};
  const input = asObject(given.i) ?? {};
  if (may === 'nothing' || (may === 'read' && query.startsWith('mutation'))) return refused('Not Authorized');
  if (query.startsWith('{ me ')) return data({ me: { workspaces: [{ id: 'stand-in' }] } });
  if (query.includes(' workspace(')) return data({ workspace: { projects: edges(backends.map(asProject)) } });

  const backend = backends.find(({ id }) => id === (given.s ?? input.serviceId));
  if (!backend || (given.e ?? input.environmentId) !== production) return refused('Service not found');
  if (query.includes(' variables('))
    return backend.unreadable
      ? refused('Problem processing request')
      : data({ variables: backend.variables });
  if (query.includes(' variableCollectionUpsert(')) {
    backend.variables = Object.assign(input.replace ? {} : backend.variables, input.variables);
    return data({ variableCollectionUpsert: true });
  }
  if (query.includes(' serviceInstanceRedeploy(')) {
    backend.deployments.unshift(Date.now());
    return data({ serviceInstanceRedeploy: true });
  }
  if (!query.includes(' deployments(')) return refused('Unknown query');
  const status = statuses[backend.ending ?? 'success'];
  const newest = backend.deployments
    .slice(0, 1)
    .map((at) => ({ status, createdAt: new Date(at).toISOString() }));
  return data({ deployments: edges(newest) });
}
