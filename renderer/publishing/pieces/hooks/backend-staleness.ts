import type { CloudAppDetail, CloudDeployment } from '../../../../shared/records/publishing/cloud-app.ts';

/** How far what runs in the cloud is behind. */
export interface BackendStaleness {
  /** The deployment that is live. */
  last?: CloudDeployment;
  /** The person's variables, and the files of an app's server, that have changed since. */
  envAfter: number;
  codeAfter: number;
}

export function backendStaleness(detail: CloudAppDetail | null | undefined): BackendStaleness {
  const last = detail?.deployments.find(({ status }) => status === 'ready');
  if (!detail || !last) return { envAfter: 0, codeAfter: 0 };
  return {
    last,
    envAfter: detail.env.filter((one) => !one.managed && one.updated_at > last.created_at).length,
    codeAfter: (detail.local?.changedList ?? []).filter((path) => path.startsWith('server/')).length,
  };
}
