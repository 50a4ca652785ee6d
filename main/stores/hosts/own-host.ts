import { join } from 'node:path';
import { pathExists } from '../../../common/files/walk-files.ts';
import type { Variables } from '../../../common/formats/env-text.ts';
import { sleep as realSleep, type Sleep } from '../../../common/waiting/sleep.ts';
import {
  type DeployTarget,
  type HostingProvider,
  hostingProviders,
  type PushBackendRequest,
  type PushBackendResult,
  providerNames,
} from '../../../shared/records/publishing/push-key.ts';
import { messageOf } from '../../operations/errors.ts';
import { pushText } from '../push/messages/push-messages.ts';
import type { HostingAdapter, TargetSearch } from './adapter.ts';
import { HostError, isRefusal } from './ask-host.ts';
import type { BackendTokenStore } from './backend-tokens.ts';
import { railway } from './railway.ts';
import { vercel } from './vercel.ts';

const adapters: Record<HostingProvider, HostingAdapter> = { railway, vercel };

const serverFolders = ['.', 'apps/server', 'apps/api', 'server', 'backend'];
/** The files by which a project shows where its server runs. */
const signs: Record<HostingProvider, string[]> = {
  railway: ['railway.json', 'railway.toml'],
  vercel: ['vercel.json', '.vercel'],
};
const deployWatch = { times: 30, everyMs: 10_000 };

export interface OwnHostContext {
  tokens: BackendTokenStore;
  projectDir: string;
  /** Where the key went last, for a project whose files point to no host. */
  recorded?: HostingProvider;
  search: TargetSearch;
  variables: Variables;
  sleep?: Sleep;
}

export type OwnHostOutcome =
  | { status: 'written'; provider: HostingProvider; service: string }
  | Exclude<PushBackendResult, { status: 'done' }>;

/** Writes into the person's own account. A token that is refused is forgotten, so that another can be given. */
export async function pushToOwnHost(
  request: PushBackendRequest,
  { tokens, projectDir, recorded, search, variables, sleep }: OwnHostContext,
): Promise<OwnHostOutcome> {
  const provider = request.provider ?? (await detectBackendProvider(projectDir)) ?? recorded ?? null;
  const pasted = request.token?.trim();
  if (provider && pasted) await tokens.set(provider, pasted);
  const token = provider && (await tokens.load())[provider];
  if (!provider || !token) return { status: 'needToken', provider };

  const askAgain = async (error: string): Promise<OwnHostOutcome> => {
    await tokens.set(provider, null);
    return { status: 'needToken', provider, error };
  };
  let target = request.choice;
  try {
    if (!target) {
      const found = await adapters[provider].find(token, search);
      if ('choose' in found) return { status: 'choose', provider, options: found.choose };
      if ('none' in found)
        return {
          status: 'failed',
          provider,
          error: pushText('noService', { provider: providerNames[provider] }),
        };
      target = found.target;
    }
    await writeEnvAndRedeploy(token, provider, target, variables, sleep);
    return { status: 'written', provider, service: target.label };
  } catch (error) {
    if (!target && (isRefusal(error) || saysBadToken(error))) return askAgain(pushText('tokenRefused'));
    const refusal = [error, error instanceof Error && error.cause].find(isRefusal);
    if (!target || !refusal) throw error;
    return askAgain(pushText('tokenCannotWrite', { label: target.label, cause: messageOf(refusal) }));
  }
}

/** Only of a search: in a write, a variable may be what is invalid. */
const saysBadToken = (error: unknown) => error instanceof HostError && /401|403|invalid/i.test(error.message);

/** A deployment of which there is no news after five minutes counts as done. */
async function writeEnvAndRedeploy(
  token: string,
  provider: HostingProvider,
  target: DeployTarget,
  variables: Variables,
  sleep = realSleep,
): Promise<void> {
  const host = adapters[provider];
  const since = Date.now();
  await host.set(token, target, variables);
  for (let asked = 0; asked < deployWatch.times; asked++) {
    await sleep(deployWatch.everyMs);
    const state = await host.state(token, target, since).catch((error: unknown) => {
      if (isRefusal(error)) throw error;
      return 'building';
    });
    if (state === 'success') return;
    if (state === 'failed')
      throw new Error(pushText('redeployFailed', { label: target.label, provider: providerNames[provider] }));
  }
}

async function detectBackendProvider(projectDir: string): Promise<HostingProvider | null> {
  for (const provider of hostingProviders) {
    const paths = serverFolders.flatMap((folder) =>
      signs[provider].map((name) => join(projectDir, folder, name)),
    );
    if ((await Promise.all(paths.map(pathExists))).includes(true)) return provider;
  }
  return null;
}
