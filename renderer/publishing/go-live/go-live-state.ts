import type { BackendStaleness } from '../../release/cloud-app/backend-staleness.ts';

export type GoLiveState = 'draft' | 'changed' | 'live';

export function backendState(stale: BackendStaleness | undefined): GoLiveState {
  if (!stale?.last) return 'draft';
  return stale.envAfter + stale.codeAfter > 0 ? 'changed' : 'live';
}
