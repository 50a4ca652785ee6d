/*
 * Turns stored builds and submissions into what the API tells of them at a given time. Nothing
 * here runs or writes: a record holds its start, its duration and its outcome, and the stage
 * follows from the share of the time that has passed. Once the time is over, the stored outcome
 * shows instead.
 */
import type { CloudBuild, CloudSubmission } from '../../../shared/records/publishing/cloud-app.ts';
import type { StoredBuild, StoredSubmission, Timed } from './releases.ts';

export const endOf = ({ at, takesMs }: Timed): number => at + takesMs;
export const timeText = (ms: number): string => new Date(ms).toISOString();

/** The stage that is reached when each takes the same share of the time; none once the time is over. */
function stageAt<Stage>(work: Timed, now: number, stages: readonly Stage[]): Stage | undefined {
  if (now >= endOf(work)) return undefined;
  // At 15,000 of 60,000 ms with four stages, 0.25 * 4 gives index 1. A clock before the start
  // counts as 0, and the return above keeps the index below the number of stages.
  return stages[Math.floor((Math.max(0, now - work.at) / work.takesMs) * stages.length)];
}

export function buildStatus(build: StoredBuild, now: number): CloudBuild['status'] {
  if (build.canceledAt !== undefined) return 'canceled';
  // 'building' stands three times so that 'queued' takes only the first quarter. Cancellation is
  // tested before this, or a canceled build would still go on to its outcome.
  return stageAt(build, now, ['queued', 'building', 'building', 'building'] as const) ?? build.outcome;
}

export const isRunning = (build: StoredBuild, now: number): boolean =>
  build.canceledAt === undefined && now < endOf(build);

/** `pages` is the address below which the app's builds have their pages. */
export function buildAt(build: StoredBuild, now: number, pages: string): CloudBuild {
  const status = buildStatus(build, now);
  // A canceled build finished when it was canceled, others at the end of their time. While a build
  // runs this stays undefined and updated_at falls back to the start.
  const finished = isRunning(build, now) ? undefined : timeText(build.canceledAt ?? endOf(build));
  const page = `${pages}/${build.id}`;
  // Only a ready full build gets an artifact_url; a ready update has none. Spreading false adds no
  // fields.
  return {
    id: build.id,
    platform: build.platform,
    kind: build.kind,
    profile: build.profile,
    status,
    version_name: build.versionName,
    version_code: build.versionCode,
    created_at: timeText(build.at),
    updated_at: finished ?? timeText(build.at),
    finished_at: finished,
    log_url: page,
    auto_submit: build.autoSubmit,
    ...(status === 'ready' &&
      build.kind === 'build' && { artifact_url: page, fingerprint: build.fingerprint }),
    ...(status === 'failed' && build.failure),
  };
}

export function submissionStatus(submission: StoredSubmission, now: number): CloudSubmission['status'] {
  const stage = stageAt(submission, now, ['queued', 'submitted', 'processing'] as const);
  return stage ?? (submission.error ? 'failed' : 'done');
}

/** The store's review follows the submission and takes as long again. `installLink` is what testers are given. */
export function submissionAt(
  submission: StoredSubmission,
  now: number,
  pages: string,
  installLink: string,
): CloudSubmission {
  const status = submissionStatus(submission, now);
  const page = `${pages}/${submission.buildId}`;
  const told: CloudSubmission = {
    id: submission.id,
    build_id: submission.buildId,
    platform: submission.platform,
    track: submission.track,
    status,
    created_at: timeText(submission.at),
    submission_page_url: page,
  };
  if (status === 'failed') return { ...told, error: submission.error };
  if (status !== 'done') return told;
  // A submission at 0 that takes 60,000 ms is done at 60,000. On TestFlight it then shows
  // processing, review from 90,000 and its end from 120,000.
  const review = { at: endOf(submission), takesMs: submission.takesMs };
  if (submission.track !== 'testflight') {
    return {
      ...told,
      release_status: submission.first ? 'draft' : 'completed',
      review: { status: stageAt(review, now, ['queued', 'running'] as const) ?? 'done' },
    };
  }
  const stage = stageAt(review, now, ['processing', 'review'] as const);
  // The end is prepared here but shows only when no stage is left, so the public link isn't told
  // while the review lasts.
  const end = submission.testflightFailure ?? ({ stage: 'ready', public_link: installLink } as const);
  return {
    ...told,
    testflight: { ...(stage ? { stage } : end), build_number: String(submission.versionCode) },
  };
}
