import { expect, test, vi } from 'vitest';
import {
  type BuildRequestState,
  buildRequestStates,
  buildRequestTimeoutMs,
  linkBuildRequest,
  settleBuildRequest,
} from './build-requests.ts';

test.each<[string, BuildRequestState | undefined, boolean, string | undefined]>([
  ['whose board was closed', undefined, true, 'timeout'],
  ['whose person never signed in', 'login', true, 'timeout'],
  ['for a system that was being built', 'building', true, 'building'],
  ['that only opens the board', undefined, false, undefined],
  ['whose build was refused', 'refused', true, 'refused'],
])('a request %s ends after a minute as it must', (why, settled, wantsBuild, outcome) => {
  vi.useFakeTimers();
  buildRequestStates.set({});
  const n = Date.now();
  linkBuildRequest(why, n, wantsBuild);
  if (settled === 'refused') settleBuildRequest(n, 'started');
  if (settled) settleBuildRequest(n, settled);
  vi.advanceTimersByTime(buildRequestTimeoutMs);
  expect(buildRequestStates.get()[n]).toBe(outcome);
  vi.useRealTimers();
});
