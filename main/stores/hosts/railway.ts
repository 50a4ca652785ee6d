import type { Variables } from '../../../common/formats/env-text.ts';
import { objectsOf } from '../../../common/formats/json-shape.ts';
import { asObject, fieldOf, type JsonObject, textOrEmpty } from '../../../shared/as-object.ts';
import type { DeployTarget } from '../../../shared/records/publishing/push-key.ts';
import { pushText } from '../push/messages/push-messages.ts';
import { type HostingAdapter, isEarlierDeployment } from './adapter.ts';
import { withCurrentTopics } from './apns-topics.ts';
import { askHost, HostError } from './ask-host.ts';
import { type Candidate, pickDeployTarget } from './pick-deploy-target.ts';

const project =
  'id name environments { edges { node { id name } } } services { edges { node { id name serviceInstances { edges { node { environmentId source { repo } } } } } } }';

const queries = {
  workspaces: '{ me { workspaces { id } } }',
  projects: `{ projects { edges { node { ${project} } } } }`,
  projectsOfWorkspace: `query($id:String!){ workspace(workspaceId:$id) { projects { edges { node { ${project} } } } } }`,
  variables:
    'query($p:String!,$e:String!,$s:String){ variables(projectId:$p, environmentId:$e, serviceId:$s) }',
  upsert: 'mutation($i:VariableCollectionUpsertInput!){ variableCollectionUpsert(input:$i) }',
  redeploy: 'mutation($s:String!,$e:String!){ serviceInstanceRedeploy(serviceId:$s, environmentId:$e) }',
  deployments:
    'query($s:String!,$e:String!){ deployments(first:1, input:{ serviceId:$s, environmentId:$e }) { edges { node { status createdAt } } } }',
};

async function ask(token: string, query: string, variables: JsonObject = {}): Promise<JsonObject> {
  const { status, answer } = await askHost('railway', token, '/graphql/v2', { query, variables });
  const [error] = objectsOf(answer.errors);
  const data = asObject(answer.data);
  if (error || !data) throw new HostError('railway', textOrEmpty(error?.message) || String(status), status);
  return data;
}

const nodesOf = (connection: unknown) =>
  objectsOf(objectsOf(fieldOf(connection, 'edges')).map(({ node }) => node));

async function listProjects(token: string): Promise<JsonObject[]> {
  // The token of a single workspace has no `me`.
  const account = await ask(token, queries.workspaces).catch(() => undefined);
  if (!account) return nodesOf((await ask(token, queries.projects)).projects);
  const answers = await Promise.all(
    objectsOf(fieldOf(account.me, 'workspaces')).map(({ id }) =>
      ask(token, queries.projectsOfWorkspace, { id }),
    ),
  );
  return answers.flatMap(({ workspace }) => nodesOf(fieldOf(workspace, 'projects')));
}

function servicesOf({ id, name, environments, services }: JsonObject): Candidate[] {
  const all = nodesOf(environments);
  const environment = all.find((one) => one.name === 'production') ?? all[0];
  if (!environment) return [];
  return nodesOf(services).map((service) => {
    const instance = nodesOf(service.serviceInstances).find((one) => one.environmentId === environment.id);
    const names = [...new Set([textOrEmpty(name), textOrEmpty(service.name)])];
    const target: DeployTarget = {
      provider: 'railway',
      id: textOrEmpty(service.id),
      label: names.join(' / '),
      projectId: textOrEmpty(id),
      environmentId: textOrEmpty(environment.id),
    };
    return { target, repo: textOrEmpty(fieldOf(instance?.source, 'repo')), variables: [], names };
  });
}

async function readVariables(token: string, target: DeployTarget): Promise<Variables> {
  const where = { p: target.projectId, e: target.environmentId, s: target.id };
  const variables = asObject((await ask(token, queries.variables, where)).variables);
  if (!variables) throw new HostError('railway', pushText('host.noVariables'));
  return Object.fromEntries(Object.entries(variables).map(([name, value]) => [name, textOrEmpty(value)]));
}

export const railway: HostingAdapter = {
  async find(token, search) {
    const candidates = (await listProjects(token)).flatMap(servicesOf);
    for (const candidate of search.prefix ? candidates : [])
      candidate.variables = await readVariables(token, candidate.target).then(Object.keys, () => []);
    return pickDeployTarget(candidates, search);
  },

  async set(token, target, wanted) {
    const { id: serviceId, projectId, environmentId, label } = target;
    const variables = await withCurrentTopics(wanted, label, () => readVariables(token, target));
    await ask(token, queries.upsert, {
      i: { projectId, environmentId, serviceId, variables, skipDeploys: true },
    });
    await ask(token, queries.redeploy, { s: serviceId, e: environmentId });
  },

  async state(token, { id, environmentId }, since = 0) {
    const { deployments } = await ask(token, queries.deployments, { s: id, e: environmentId });
    const [newest] = nodesOf(deployments);
    if (!newest || isEarlierDeployment(Date.parse(textOrEmpty(newest.createdAt)), since)) return 'building';
    if (newest.status === 'SUCCESS') return 'success';
    return /FAILED|CRASHED|REMOVED/.test(textOrEmpty(newest.status)) ? 'failed' : 'building';
  },
};
