import type { StorePlatform } from '../../../../shared/records/product-code.ts';
import { type BuildRequest, type BuildRequestState, buildRequestTimeoutMs } from './build-requests.ts';

export interface BoardFacts {
  loggedIn: boolean;
  /** The board is fresh and idle. */
  ready: boolean;
  /** The system that it shows, and whether that is being built. */
  os: StorePlatform;
  building: boolean;
}

/** Nothing while the request is over, or has to wait for the board. */
export function decideBuildRequest(
  request: BuildRequest,
  settled: BuildRequestState | undefined,
  { loggedIn, ready, os, building }: BoardFacts,
  now = Date.now(),
): BuildRequestState | undefined {
  if (!request.build || !request.os || (settled && settled !== 'login')) return undefined;
  if (now - request.n >= buildRequestTimeoutMs) return 'timeout';
  if (!loggedIn) return 'login';
  if (os !== request.os) return undefined;
  if (building) return 'building';
  return ready ? 'started' : undefined;
}
