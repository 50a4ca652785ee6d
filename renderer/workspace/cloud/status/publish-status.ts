import { endpointMode } from '../../../../shared/products/products.ts';
import type { ProjectRecord } from '../../../../shared/records/project.ts';
import { websiteStanding } from '../../../../shared/release/website-standing.ts';
import type { CloudStatus } from '../../state/cloud.ts';

export const statusKeys = {
  draft: 'status.draft',
  live: 'status.live',
  elsewhere: 'status.elsewhere',
  changed: 'status.changed',
  testing: 'status.testing',
  internal: 'status.internal',
  store: 'status.store',
} as const;

export type PublishStatus = keyof typeof statusKeys;

/** An app counts by its way to the stores, everything else by its address. */
export function publishStatus(project: ProjectRecord, status: CloudStatus | undefined): PublishStatus {
  if (endpointMode(project) === 'app') return status?.stage ?? 'draft';
  const { url, changed, elsewhere } = status ?? {};
  return websiteStanding({ isOnline: Boolean(url), isChanged: changed, isElsewhere: elsewhere });
}
