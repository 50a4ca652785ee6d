import { type CloudAppDetail, liveOf } from '../records/publishing/cloud-app.ts';

/** How far what runs in the cloud is behind. */
export interface BackendStaleness {
  /** When it went live, and where. */
  lastAt?: string;
  url?: string;
  /** The person's variables, and the files of an app's server, that have changed since. */
  envAfter: number;
  codeAfter: number;
}

export function backendStaleness(detail: CloudAppDetail | null | undefined): BackendStaleness {
  const live = liveOf(detail?.deployments);
  return {
    lastAt: live?.created_at,
    url: live?.url ?? undefined,
    envAfter: detail?.local?.changedVariables ?? 0,
    codeAfter: detail?.local?.changedServerFiles ?? 0,
  };
}

export function backendState(server: BackendStaleness | undefined): 'draft' | 'changed' | 'live' {
  if (!server?.lastAt) return 'draft';
  return server.envAfter + server.codeAfter > 0 ? 'changed' : 'live';
}

/** It was never live, or what runs there is older than the project. */
export const isServerBehind = (server: BackendStaleness | undefined): boolean =>
  server !== undefined && backendState(server) !== 'live';
