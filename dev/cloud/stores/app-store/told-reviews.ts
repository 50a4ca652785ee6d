import { timeText } from '../../builds/progress.ts';
import type { Cloud } from '../../cloud.ts';
import type { Rejection } from './app-store-record.ts';
import { appStoreOf } from './change-app-store.ts';
import { decidedAt, reviewStage, submittedAt } from './review-progress.ts';

/** A submission as App Store Connect's pages would list it. */
export interface ToldReview {
  id: string;
  submittedDate: string;
  state: 'WAITING_FOR_REVIEW' | 'IN_REVIEW' | 'UNRESOLVED_ISSUES' | 'COMPLETE';
  rejection?: Pick<Rejection, 'text' | 'reasons'> & { at: string };
}

const openStates: Partial<Record<string, ToldReview['state']>> = {
  submitted: 'WAITING_FOR_REVIEW',
  in_review: 'IN_REVIEW',
  rejected: 'UNRESOLVED_ISSUES',
};

/** What the stand-in of those pages shows of an app, the newest first; nothing for an unknown one. */
export function toldReviews(cloud: Cloud, ascAppId: string): ToldReview[] {
  const stored = cloud.apps.withAscAppId(ascAppId);
  const reviews = stored ? appStoreOf(cloud.releases.of(stored.app.id)).reviews : [];
  return reviews
    .map((review) => ({ review, stage: reviewStage(review, cloud.now()) }))
    .filter(({ stage }) => stage !== 'preparing' && stage !== 'failed')
    .map(({ review, stage }, index) => ({
      id: review.id,
      submittedDate: timeText(submittedAt(review)),
      state: (index === 0 && openStates[stage]) || 'COMPLETE',
      rejection:
        stage === 'rejected' && review.rejection
          ? {
              at: timeText(decidedAt(review)),
              text: review.rejection.text,
              reasons: review.rejection.reasons,
            }
          : undefined,
    }));
}
