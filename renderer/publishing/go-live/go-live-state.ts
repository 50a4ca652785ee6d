import type { BackendStaleness } from '../../../shared/release/backend-staleness.ts';

export type GoLiveState = 'draft' | 'changed' | 'live';

export function backendState(stale: BackendStaleness | undefined): GoLiveState {
  if (!stale?.last) return 'draft';
  return stale.envAfter + stale.codeAfter > 0 ? 'changed' : 'live';
}
