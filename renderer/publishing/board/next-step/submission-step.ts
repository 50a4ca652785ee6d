import type { CloudSubmission } from '../../../../shared/records/publishing/cloud-app.ts';
import type { StoreBlock } from '../../../../shared/records/publishing/submission.ts';
import { ascMissingState } from '../../../release/progress/submissions.ts';
import { remedyFor } from '../../../ui/errors/release-errors.ts';
import { buildNew, type NextStep, rebuild, resubmit } from './next-step.ts';

interface Testing {
  testers?: number;
  /** Testers who haven't accepted yet. */
  invited: number;
  /** Newer code has its own note with a button to build. */
  isBehind: boolean;
}

/** How an iPhone build stands on its way to its testers. */
export function submissionStep(
  submission: CloudSubmission,
  { testers = 0, invited, isBehind }: Testing,
  now: number,
): NextStep {
  const after = (refusal = '') => (remedyFor(refusal) === 'rebuild' ? rebuild : resubmit);
  if (submission.status === 'failed') {
    const { error } = submission;
    return { mark: 'failed', says: 'pubb.nextSubmitFailed', storeError: error, button: after(error) };
  }
  if (submission.status !== 'done') return uploadStep(submission, now);
  const { stage = 'processing', error: storeError, public_link: link } = submission.testflight ?? {};
  if (stage === 'processing')
    return {
      mark: 'waiting',
      says: 'pubb.nextTfProcessing',
      hint: storeError ? 'pubb.nextTfStuck' : undefined,
      storeError,
    };
  if (stage === 'rejected')
    return { mark: 'failed', says: 'pubb.nextTfRejected', button: isBehind ? undefined : buildNew };
  if (stage === 'failed')
    return { mark: 'failed', says: 'pubb.nextTfFailed', storeError, button: after(storeError) };
  if (testers === 0) return { says: 'pubb.nextTesters', hint: 'pubb.nextTestersHint' };
  if (stage === 'ready') return { says: 'pubb.nextTfReady', link };
  const n = testers - invited;
  return { mark: 'waiting', says: n > 0 ? 'pubb.nextTfReviewN' : 'pubb.nextTfReview', values: { n } };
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

/** Apple doesn't know the app yet. */
export function ascMissingStep(block: StoreBlock | undefined): NextStep | undefined {
  if (block?.code === 'asc_app_missing' && block.asc)
    return { says: 'pubb.nextAscSelf', button: { label: 'pubb.ascSelf', act: 'register' } };
  const task = ascMissingState(block);
  if (!task) return undefined;
  return task.retry
    ? { mark: 'failed', says: 'pubb.nextAscFailed', button: resubmit }
    : { mark: 'working', says: 'pubb.nextAscWorking' };
}
