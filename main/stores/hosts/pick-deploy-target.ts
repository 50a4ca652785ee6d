import type { DeployTarget } from '../../../shared/records/publishing/push-key.ts';
import type { FoundTarget, TargetSearch } from './adapter.ts';

export interface Candidate {
  target: DeployTarget;
  repo?: string;
  variables: string[];
  names: string[];
}

function scoreDeployTarget(candidate: Candidate, search: TargetSearch): number {
  const { prefix } = search;
  const repo = search.repo?.toLowerCase() ?? '';
  const repoName = repo.split('/').at(-1);
  const sameRepo = repo && repo === candidate.repo?.toLowerCase();
  const samePrefix = prefix && candidate.variables.some((name) => name.startsWith(prefix));
  const similarName = repoName && candidate.names.some((name) => name.toLowerCase().includes(repoName));
  return (sameRepo ? 100 : 0) + (samePrefix ? 50 : 0) + (similarName ? 20 : 0);
}

/** The one that fits best, or all that fit equally well. */
export function pickDeployTarget(candidates: Candidate[], search: TargetSearch): FoundTarget {
  const scores = candidates.map((candidate) => scoreDeployTarget(candidate, search));
  const top = Math.max(1, ...scores);
  const best = candidates.filter((_, index) => scores[index] === top).map(({ target }) => target);
  if (!best[0]) return { none: true };
  return best.length === 1 ? { target: best[0] } : { choose: best };
}
