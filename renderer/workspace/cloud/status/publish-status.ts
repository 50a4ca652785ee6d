import { endpointMode } from '../../../../shared/products/products.ts';
import type { ProjectRecord } from '../../../../shared/records/project.ts';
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
  if (!status?.url) return status?.elsewhere ? 'elsewhere' : 'draft';
  return status.changed ? 'changed' : 'live';
}
