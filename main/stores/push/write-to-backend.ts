import type {
  HostingProvider,
  PushBackendRequest,
  PushBackendResult,
} from '../../../shared/records/publishing/push-key.ts';
import { messageOf } from '../../operations/errors.ts';
import { refuseWhileBusy } from '../../publishing/errors.ts';
import { BackendTokenStore } from '../hosts/backend-tokens.ts';
import { type OwnHostOutcome, pushToOwnHost } from '../hosts/own-host.ts';
import type { StoredPushKey } from './key-store.ts';
import { pushText } from './messages/push-messages.ts';
import type { PushParts } from './parts.ts';
import type { PushKeys } from './push-keys.ts';

/** `owner/name`, from a repository's address in any of its forms. */
export const originSlug = (url: string | null): string | null =>
  /[/:]([^/:]+\/[^/:]+?)(\.git)?\/?$/.exec(url?.replace(/^\w+:\/\/[^/]*/, '') ?? '')?.[1] ?? null;

const written = (provider: HostingProvider, service: string): OwnHostOutcome => ({
  status: 'written',
  provider,
  service,
});

/** Puts a project's key among its backend's variables, wherever that runs, and has it deployed again. */
export function backendWriter(parts: PushParts, keys: PushKeys) {
  const { cloud, ensureCloudApp, git, sleep } = parts;
  const tokens = new BackendTokenStore(parts.userData, parts.secrets);

  async function write(
    request: PushBackendRequest,
    { keyId, teamId, p8, backend }: StoredPushKey,
  ): Promise<OwnHostOutcome> {
    const { projectId, force } = request;
    const { dir, platform } = await keys.lookUp(projectId);
    const { envNames, bundleId } = await keys.state(projectId);
    const vars = { [envNames.keyId]: keyId, [envNames.teamId]: teamId, [envNames.topic]: bundleId ?? '' };
    const variables = { ...vars, [envNames.p8]: p8.trim() };

    if (platform) {
      // What the agent has half written would go live with the key.
      refuseWhileBusy(parts, projectId);
      // Without a bundle id, the topic that stands there is better than none.
      const given = Object.entries(variables).filter(([, value]) => value);
      const { app } = (await ensureCloudApp(projectId)).detail;
      await cloud.setEnv(app.id, Object.fromEntries(given));
      await parts.redeployBackend(projectId);
      return written('vercel', pushText('platformBackend'));
    }

    const search = {
      repo: originSlug(await git.originUrl(dir)),
      prefix: envNames.p8.replace(/APNS_KEY_P8$/, '') || null,
    };
    if (!request.provider) {
      const { app } = (await ensureCloudApp(projectId)).detail;
      const { status, service, error } = await cloud.writeBackendKey(app.id, {
        ...search,
        p8Name: envNames.p8,
        keyId,
        teamId,
        vars,
        force,
      });
      if (status === 'done') return written('railway', service || 'Railway');
      if (status === 'pending') return { status, error: error ?? null };
      if (status !== 'own') return { status: 'failed', error: error || pushText('cloudFailed') };
    }
    return pushToOwnHost(request, {
      tokens,
      projectDir: dir,
      recorded: backend?.provider,
      search,
      variables,
      sleep,
    });
  }

  return async (request: PushBackendRequest): Promise<PushBackendResult> => {
    const { projectId } = request;
    try {
      const key = await keys.store.keyOf(projectId);
      if (!key) return { status: 'failed', error: pushText('noKey') };
      const outcome = await write(request, key);
      if (outcome.status !== 'written') return outcome;
      const backend = { provider: outcome.provider, service: outcome.service, at: new Date().toISOString() };
      if (!(await keys.store.note(projectId, key, { backend })))
        return { status: 'failed', error: pushText('keyChanged') };
      return { status: 'done', state: await keys.state(projectId) };
    } catch (error) {
      return { status: 'failed', error: messageOf(error) };
    }
  };
}
