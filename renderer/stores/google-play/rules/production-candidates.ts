import type { CloudBuild, CloudSubmission } from '../../../../shared/records/publishing/cloud-app.ts';
import { storePackages } from '../../../../shared/release/builds.ts';
import { isSent } from '../../../../shared/release/submissions.ts';

/** A build that has been through the closed test; a full release takes it as it is. */
export interface ProductionCandidate {
  id: string;
  version?: string;
  testedAt: string;
  submitted: boolean;
}

/** The one tested last comes first. */
export const listProductionCandidates = (
  builds?: readonly CloudBuild[],
  submissions: readonly CloudSubmission[] = [],
): ProductionCandidate[] =>
  storePackages(builds, 'android')
    .filter(({ status }) => status === 'ready')
    .flatMap(({ id, version_name }) => {
      const own = submissions.filter(({ build_id }) => build_id === id);
      const tested = own.find(({ track, status }) => track === 'closed' && status === 'done');
      const submitted = own.some((one) => one.track === 'production' && isSent(one));
      return tested ? [{ id, version: version_name, testedAt: tested.created_at, submitted }] : [];
    })
    .sort((a, b) => b.testedAt.localeCompare(a.testedAt));

export const pickProductionCandidate = (
  candidates: readonly ProductionCandidate[],
  id: string | undefined,
): ProductionCandidate | undefined => candidates.find((candidate) => candidate.id === id) ?? candidates[0];
