import type { Variables } from '../../../common/formats/env-text.ts';
import { objectsOf } from '../../../common/formats/json-shape.ts';
import { fieldOf, type JsonObject, textOrEmpty } from '../../../shared/as-object.ts';
import type { DeployTarget } from '../../../shared/records/publishing/push-key.ts';
import { at } from '../../cloud/endpoints/request.ts';
import { pushText } from '../push/messages/push-messages.ts';
import { type HostingAdapter, isEarlierDeployment } from './adapter.ts';
import { withCurrentTopics } from './apns-topics.ts';
import { askHost, HostError } from './ask-host.ts';
import { type Candidate, pickDeployTarget } from './pick-deploy-target.ts';

type Scope = Pick<DeployTarget, 'teamId'>;

async function ask(token: string, { teamId }: Scope, path: string, body?: object): Promise<JsonObject> {
  const scope = teamId ? (path.includes('?') ? '&' : '?') + at`teamId=${teamId}` : '';
  const { ok, status, answer } = await askHost('vercel', token, path + scope, body);
  if (!ok)
    throw new HostError('vercel', textOrEmpty(fieldOf(answer.error, 'message')) || String(status), status);
  return answer;
}

function asCandidate({ id, name, link, env }: JsonObject, scope: Scope): Candidate {
  const repo = [textOrEmpty(fieldOf(link, 'org')), textOrEmpty(fieldOf(link, 'repo'))];
  return {
    target: {
      provider: 'vercel',
      id: textOrEmpty(id),
      label: textOrEmpty(name),
      projectId: textOrEmpty(id),
      ...scope,
    },
    repo: repo.every(Boolean) ? repo.join('/') : undefined,
    variables: objectsOf(env).map(({ key }) => textOrEmpty(key)),
    names: [textOrEmpty(name)],
  };
}

/** A token may open some scopes only. That it opens none is a failure, not an empty account. */
async function listProjects(token: string): Promise<Candidate[]> {
  const { teams } = await ask(token, {}, '/v2/teams?limit=50').catch((): JsonObject => ({}));
  const scopes: Scope[] = [{}, ...objectsOf(teams).map(({ id }) => ({ teamId: textOrEmpty(id) }))];
  const candidates: Candidate[] = [];
  const failures: unknown[] = [];
  for (const scope of scopes) {
    await ask(token, scope, '/v9/projects?limit=100').then(
      ({ projects }) => candidates.push(...objectsOf(projects).map((one) => asCandidate(one, scope))),
      (error: unknown) => failures.push(error),
    );
  }
  if (failures.length === scopes.length) throw failures[0];
  return candidates;
}

async function readProduction(token: string, target: DeployTarget, names: string[]): Promise<Variables> {
  const { envs } = await ask(token, target, at`/v9/projects/${target.projectId}/env`);
  if (!Array.isArray(envs)) throw new HostError('vercel', pushText('host.noList'));
  const values: Record<string, string> = {};
  for (const entry of objectsOf(envs)) {
    const key = textOrEmpty(entry.key);
    if (!names.includes(key) || ![entry.target].flat().includes('production')) continue;
    const { value } = await ask(
      token,
      target,
      at`/v1/projects/${target.projectId}/env/${textOrEmpty(entry.id)}`,
    );
    if (typeof value !== 'string') throw new HostError('vercel', pushText('host.noValue', { key }));
    values[key] = value;
  }
  return values;
}

async function newestDeployment(token: string, target: DeployTarget): Promise<JsonObject | undefined> {
  const path = at`/v6/deployments?projectId=${target.projectId}&target=production&limit=1`;
  return objectsOf((await ask(token, target, path)).deployments)[0];
}

export const vercel: HostingAdapter = {
  find: async (token, search) => pickDeployTarget(await listProjects(token), search),

  async set(token, target, wanted) {
    const variables = await withCurrentTopics(wanted, target.label, (names) =>
      readProduction(token, target, names),
    );
    const entries = Object.entries(variables).map(([key, value]) => ({
      key,
      value,
      type: 'encrypted',
      target: ['production'],
    }));
    await ask(token, target, at`/v10/projects/${target.projectId}/env?upsert=true`, entries);
    const last = await newestDeployment(token, target);
    if (!last) throw new HostError('vercel', pushText('host.neverDeployed'));
    const again = { name: last.name, deploymentId: last.uid, target: 'production' };
    await ask(token, target, '/v13/deployments?forceNew=1', again);
  },

  async state(token, target, since = 0) {
    const newest = await newestDeployment(token, target);
    if (!newest || isEarlierDeployment(Number(newest.created ?? 0), since)) return 'building';
    const state = textOrEmpty(newest.readyState ?? newest.state);
    if (state === 'READY') return 'success';
    return /ERROR|CANCELED/.test(state) ? 'failed' : 'building';
  },
};
