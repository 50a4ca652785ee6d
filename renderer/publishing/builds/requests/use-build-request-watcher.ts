import { useEffect } from 'react';
import type { StorePlatform } from '../../../../shared/records/product-code.ts';
import { useLatest } from '../../../ui/hooks/use-latest.ts';
import { type BuildRequest, buildRequestStates, settleBuildRequest } from './build-requests.ts';
import { type BoardFacts, decideBuildRequest } from './decide-build-request.ts';

/** Starts the build that the chat asked for, once, as soon as the board safely can. */
export function useBuildRequestWatcher(
  request: BuildRequest | undefined,
  { loggedIn, ready, os, building }: BoardFacts,
  startBuild: (os: StorePlatform) => Promise<boolean | undefined>,
): void {
  const start = useLatest(startBuild);
  useEffect(() => {
    if (!request) return;
    const outcome = decideBuildRequest(request, buildRequestStates.get()[request.n], {
      loggedIn,
      ready,
      os,
      building,
    });
    if (outcome) settleBuildRequest(request.n, outcome);
    if (outcome === 'started')
      start.current(os).then((hasBegun) => hasBegun || settleBuildRequest(request.n, 'refused'));
  }, [request, loggedIn, ready, os, building, start]);
}
