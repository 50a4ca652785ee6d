import { endpointMode } from '../../../shared/products/products.ts';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import type { BackendStaleness } from '../pieces/hooks/backend-staleness.ts';

export type GoLiveState = 'draft' | 'changed' | 'live';

export const hasCloudBackend = (project: ProjectRecord): boolean =>
  endpointMode(project) === 'app' && project.template === 'mobile-expo';

export function backendState(stale: BackendStaleness | undefined): GoLiveState {
  if (!stale?.last) return 'draft';
  return stale.envAfter + stale.codeAfter > 0 ? 'changed' : 'live';
}
