import { type CloudAppDetail, type CloudDeployment, liveOf } from '../records/publishing/cloud-app.ts';
import type { PublishExtras } from './publish-extras.ts';

/** How far what runs in the cloud is behind. */
export interface BackendStaleness {
  /** The deployment that is live. */
  last?: CloudDeployment;
  /** The person's variables, and the files of an app's server, that have changed since. */
  envAfter: number;
  codeAfter: number;
}

export function backendStaleness(detail: CloudAppDetail | null | undefined): BackendStaleness {
  return {
    last: liveOf(detail?.deployments),
    envAfter: detail?.local?.changedVariables ?? 0,
    codeAfter: detail?.local?.changedServerFiles ?? 0,
  };
}

/** It was never live, or what runs there is older than the project. */
export const isServerBehind = (server: PublishExtras['backend']): boolean =>
  server !== undefined && (!server.lastAt || server.envAfter + server.codeAfter > 0);
