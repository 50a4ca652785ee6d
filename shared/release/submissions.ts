import type { CloudBuild, CloudSubmission } from '../records/publishing/cloud-app.ts';
import type { StoreBlock } from '../records/publishing/submission.ts';

const doneStatuses: readonly CloudSubmission['status'][] = ['done', 'failed', 'canceled'];

/** How long after a build its submission to TestFlight may still appear by itself. */
const autoUploadGraceMs = 5 * 60_000;

export const isSubmitting = (submission: CloudSubmission | undefined): boolean =>
  submission !== undefined && !doneStatuses.includes(submission.status);

/** Under way or through, so not to be sent again. */
export const isSent = (submission: CloudSubmission): boolean =>
  submission.status === 'done' || isSubmitting(submission);

export const newestFirst = (subs: readonly CloudSubmission[]) =>
  subs.toSorted((a, b) => b.created_at.localeCompare(a.created_at));

/** Newest first, as if none had ever been canceled. */
export const submissionsOf = (build: CloudBuild | undefined, subs: readonly CloudSubmission[]) =>
  newestFirst(subs.filter(({ build_id, status }) => build_id === build?.id && status !== 'canceled'));

export const lastSubmissionOf = (
  build: CloudBuild | undefined,
  subs: readonly CloudSubmission[],
): CloudSubmission | undefined => submissionsOf(build, subs)[0];

export const tfPublicLink = (subs: readonly CloudSubmission[]): string | undefined =>
  newestFirst(subs).find(({ platform, testflight }) => platform === 'ios' && testflight?.public_link)
    ?.testflight?.public_link;

/** How far Apple is with a build for testers; nothing until TestFlight has it. */
export const testflightStage = (submission: CloudSubmission | undefined) =>
  submission?.platform === 'ios' && submission.status === 'done'
    ? (submission.testflight?.stage ?? 'processing')
    : undefined;

export function isTestflightUploading(
  build: CloudBuild | undefined,
  subs: readonly CloudSubmission[],
  autoUpload: boolean,
  now = Date.now(),
): boolean {
  if (build?.platform !== 'ios' || build.status !== 'ready') return false;
  const last = lastSubmissionOf(build, subs);
  if (last) return isSubmitting(last);
  return autoUpload && now - Date.parse(build.finished_at ?? build.updated_at) < autoUploadGraceMs;
}

const ascFailed = { text: 'ios.ascFailed', spinner: false, retry: true, locksSubmit: false } as const;
const ascWorking = { text: 'ios.ascWorking', spinner: true, retry: false, locksSubmit: true } as const;

/** How far the cloud is with registering the app at Apple; nothing when the person does it, or it is done. */
export function ascMissingState(block: StoreBlock | undefined) {
  if (block?.code !== 'asc_app_missing' || block.asc || block.task?.status === 'done') return undefined;
  return block.task?.status === 'failed' || block.task?.status === 'canceled' ? ascFailed : ascWorking;
}

export const ascMissingLocksSubmit = (block: StoreBlock | undefined): boolean =>
  block?.code === 'asc_app_missing' && Boolean(block.asc || ascMissingState(block)?.locksSubmit);
