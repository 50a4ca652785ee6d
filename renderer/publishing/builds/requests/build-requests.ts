import type { StorePlatform } from '../../../../shared/records/product-code.ts';
import { makeStore, patch, useStore } from '../../../ui/store.ts';

/** Opens a project's board; with a system, it asks for a build of it. */
export interface BuildRequest {
  id: string;
  os?: StorePlatform;
  build?: boolean;
  /** The store whose account settings are to be shown. */
  account?: StorePlatform;
  /** When it was made, which also tells it from others. */
  n: number;
}

/** `login` is not final, and what was `started` may yet be `refused`. */
export type BuildRequestState = 'started' | 'building' | 'timeout' | 'login' | 'refused';

export const buildRequestStates = makeStore<Readonly<Record<number, BuildRequestState | undefined>>>({});
const requestOfAction = makeStore<Readonly<Record<string, number | undefined>>>({});

export const buildRequestTimeoutMs = 60_000;

/** A request that `wantsBuild` ends after a minute also when its board was closed before it could begin. */
export function linkBuildRequest(actionId: string, n: number, wantsBuild: boolean): void {
  patch(requestOfAction, { [actionId]: n });
  if (!wantsBuild) return;
  setTimeout(() => {
    const state = buildRequestStates.get()[n];
    if (!state || state === 'login') settleBuildRequest(n, 'timeout');
  }, buildRequestTimeoutMs);
}

export function settleBuildRequest(n: number, state: BuildRequestState): void {
  if (state === 'refused' || buildRequestStates.get()[n] !== 'started')
    patch(buildRequestStates, { [n]: state });
}

/** How the request of a chat's action card has ended; nothing for a card that has made none since the start. */
export function useBuildRequestState(actionId: string): BuildRequestState | 'waiting' | undefined {
  const n = useStore(requestOfAction, (all) => all[actionId]);
  return useStore(buildRequestStates, (all) => (n === undefined ? undefined : (all[n] ?? 'waiting')));
}
