import type { AppStoreState } from '../../../../shared/records/publishing/app-store-release.ts';
import type { StoredReview } from './app-store-record.ts';

type Stage = AppStoreState['stage'];

const steps = ['privacy', 'appInfo', 'version', 'localization', 'screenshots', 'review', 'pricing'] as const;

export const submittedAt = ({ at, prepareMs }: StoredReview): number => at + prepareMs;
export const decidedAt = (review: StoredReview): number => submittedAt(review) + review.reviewMs;

export function reviewStage(review: StoredReview, now: number): Stage {
  const { outcome, withdrawnAt, releasedAt } = review;
  if (now < submittedAt(review)) return 'preparing';
  if (outcome === 'failed') return 'failed';
  if (withdrawnAt !== undefined && now >= withdrawnAt) return 'draft';
  if (now < submittedAt(review) + review.reviewMs / 2) return 'submitted';
  if (now < decidedAt(review) || withdrawnAt !== undefined) return 'in_review';
  if (releasedAt === undefined) return outcome;
  return now < releasedAt ? 'releasing' : 'released';
}

/** None once it is prepared. */
export const preparingStep = ({ at, prepareMs }: StoredReview, now: number): AppStoreState['step'] =>
  steps[Math.floor(((now - at) / prepareMs) * steps.length)];

/** The one whose version people can get. */
export const liveReview = (reviews: StoredReview[], now: number): StoredReview | undefined =>
  reviews.find((review) => reviewStage(review, now) === 'released');

const ascStates: Record<Stage, string> = {
  draft: 'PREPARE_FOR_SUBMISSION',
  preparing: 'PREPARE_FOR_SUBMISSION',
  failed: 'PREPARE_FOR_SUBMISSION',
  submitted: 'WAITING_FOR_REVIEW',
  in_review: 'IN_REVIEW',
  rejected: 'REJECTED',
  approved: 'PENDING_DEVELOPER_RELEASE',
  releasing: 'PROCESSING_FOR_APP_STORE',
  released: 'READY_FOR_SALE',
};

export const ascStateOf = (stage: Stage, review: StoredReview | undefined): string =>
  (stage === 'rejected' && review?.rejection?.ascState) || ascStates[stage];
