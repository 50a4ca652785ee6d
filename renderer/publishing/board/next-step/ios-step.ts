import type { CloudSubmission } from '../../../../shared/records/publishing/cloud-app.ts';
import type { StoreBlock } from '../../../../shared/records/publishing/submission.ts';
import { nextOfBuild } from '../../../../shared/release/next-thing.ts';
import type { OsPublishStatus } from '../../../../shared/release/os-status.ts';
import type { PublishExtras } from '../../../../shared/release/publish-extras.ts';
import { ascMissingState } from '../../../../shared/release/submissions.ts';
import { afterRefusal, buildNew, type NextStep, resubmit } from './next-step.ts';

const reviewGateKeys = {
  missingAccount: 'pubb.loginMissing',
  unconfirmed: 'pubb.loginUnconfirmed',
  mismatch: 'pubb.loginMismatch',
  confirm: 'pubb.loginConfirm',
} as const;

/** What is still to be said to Apple's reviewer. */
export type ReviewGate = keyof typeof reviewGateKeys | 'ok';

const addTesters: NextStep = { says: 'pubb.nextTesters', hint: 'pubb.nextTestersHint' };

/** How a ready iPhone build gets to its testers. */
export function iosStep(
  status: OsPublishStatus,
  { testers = 0, invited, blocked }: PublishExtras,
  gate: ReviewGate,
  last: CloudSubmission | undefined,
  now: number,
): NextStep {
  const { error: storeError, public_link: link } = last?.testflight ?? {};
  switch (nextOfBuild(status).is) {
    case 'refused': {
      const button = afterRefusal(last?.error) ?? resubmit;
      return { mark: 'failed', says: 'pubb.nextSubmitFailed', storeError: last?.error, button };
    }
    case 'registering':
      return { mark: 'working', says: 'pubb.nextAscWorking' };
    case 'waitUpload':
      return last ? uploadStep(last, now) : { mark: 'working', says: 'pubb.nextAutoUploading' };
    case 'waitProcess': {
      const hint = storeError ? 'pubb.nextTfStuck' : undefined;
      return { mark: 'waiting', says: 'pubb.nextTfProcessing', hint, storeError };
    }
    case 'tfRejected': // newer code has its own note with a button to build
      return {
        mark: 'failed',
        says: 'pubb.nextTfRejected',
        button: status.codeAhead > 0 ? undefined : buildNew,
      };
    case 'waitLink': {
      if (testers === 0) return addTesters;
      const n = testers - invited;
      return { mark: 'waiting', says: n > 0 ? 'pubb.nextTfReviewN' : 'pubb.nextTfReview', values: { n } };
    }
    case 'next':
      if (status.step === 'testers') return addTesters;
      if (status.step === 'process') {
        const button = afterRefusal(storeError) ?? resubmit;
        return { mark: 'failed', says: 'pubb.nextTfFailed', storeError, button };
      }
      return gate === 'ok' ? submitStep(blocked) : { says: reviewGateKeys[gate] };
    default:
      return testers === 0 ? addTesters : { says: 'pubb.nextTfReady', link };
  }
}

function uploadStep({ status, created_at }: CloudSubmission, now: number): NextStep {
  const phase =
    status === 'queued'
      ? 'pubb.subQueued'
      : status === 'processing'
        ? 'pubb.subProcessing'
        : 'pubb.subSubmitted';
  const minutes = Math.floor((now - Date.parse(created_at)) / 60_000);
  return { mark: 'working', says: 'pubb.nextUploadingIos', upload: { phase, minutes } };
}

/** Unless Apple doesn't know the app yet. */
function submitStep(block: StoreBlock | undefined): NextStep {
  if (block?.code === 'asc_app_missing' && block.asc)
    return { says: 'pubb.nextAscSelf', button: { label: 'pubb.ascSelf', act: 'register' } };
  return ascMissingState(block)?.retry
    ? { mark: 'failed', says: 'pubb.nextAscFailed', button: resubmit }
    : { says: 'pubb.nextSubmitIos', button: { label: 'pubb.submitIos', act: 'submit' } };
}
