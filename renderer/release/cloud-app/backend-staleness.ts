import {
  type CloudAppDetail,
  type CloudDeployment,
  liveOf,
} from '../../../shared/records/publishing/cloud-app.ts';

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
