import type { CloudBuild, CloudSubmission } from '../records/publishing/cloud-app.ts';
import type { BoardReport } from '../records/publishing/publish-board.ts';
import type { ReleaseWorkflow } from '../records/publishing/release-workflow.ts';
import type { StoreAccountChoice } from '../records/publishing/submission.ts';
import { compareVersions } from '../versions.ts';
import { readyBuildOf, storeRowOf } from './store-rows.ts';
import { isSent, submissionsOf } from './submissions.ts';

/** A newer build of an app that everybody can already get from Google Play. */
export interface AndroidUpdate {
  buildId: string;
  version: string;
  sent: boolean;
  credential: StoreAccountChoice;
  /** Why the last try failed; empty when nobody said. */
  failed?: string;
  /** The person has to send it for review in the Play Console. */
  manual?: true;
}

const liveReleaseStatuses = ['completed', 'inProgress'];

function highestProductionVersionCode(release: ReleaseWorkflow): number | undefined {
  const codes = (release.play?.tracks ?? [])
    .flatMap(({ track, releases }) => (track === 'production' ? releases : []))
    .flatMap(({ status, versionCodes }) => (liveReleaseStatuses.includes(status) ? versionCodes : []));
  return codes.length > 0 ? Math.max(...codes) : undefined;
}

/** Google Play takes a build once, and only one from the closed test can be promoted. */
function sentOnlyToInternal(subs: readonly CloudSubmission[]): boolean {
  const tracks = subs.filter(({ status }) => status === 'done').map(({ track }) => track);
  return !tracks.includes('closed') && tracks.some((track) => track !== 'production');
}

function newerBuild(board: BoardReport, release: ReleaseWorkflow | undefined): CloudBuild | undefined {
  const build = readyBuildOf(board, 'android');
  if (!release?.fullyReleased || !build) return undefined;
  const liveCode = highestProductionVersionCode(release);
  if (liveCode && build.version_code) return build.version_code > liveCode ? build : undefined;
  const live = storeRowOf(board, 'android')?.live;
  return live && build.version_name && compareVersions(build.version_name, live) > 0 ? build : undefined;
}

const versionOf = (build: CloudBuild) => build.version_name || String(build.version_code ?? '');

export function androidUpdate(
  board: BoardReport,
  release: ReleaseWorkflow | undefined,
  subs: readonly CloudSubmission[],
): AndroidUpdate | undefined {
  const build = newerBuild(board, release);
  if (!build || !release) return undefined;
  const tries = submissionsOf(build, subs);
  const toProduction = tries.filter(({ track }) => track === 'production');
  const sent = toProduction.some(isSent);
  if (!sent && sentOnlyToInternal(tries)) return undefined;
  const credential = release.draft.credential === 'shared' ? 'shared' : 'own';
  const update: AndroidUpdate = { buildId: build.id, version: versionOf(build), sent, credential };
  const [last] = toProduction;
  if (!sent && last?.status === 'failed')
    return { ...update, failed: last.error || last.review?.error || '' };
  const manual = last?.status === 'processing' && last.review?.status === 'manual';
  return manual ? { ...update, manual } : update;
}

/** The version of a newer build that can't become the update, because it went to internal testing. */
export function internalOnlyUpdateVersion(
  board: BoardReport,
  release: ReleaseWorkflow | undefined,
  subs: readonly CloudSubmission[],
): string | undefined {
  const build = newerBuild(board, release);
  return build && !androidUpdate(board, release, subs) ? versionOf(build) : undefined;
}
