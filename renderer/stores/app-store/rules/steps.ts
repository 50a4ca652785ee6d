import type { AppStoreState } from '../../../../shared/records/publishing/app-store-release.ts';
import { type StoreStep, stepsOf } from '../../../../shared/release/steps.ts';

type Stage = AppStoreState['stage'];

export const approvedStages: readonly Stage[] = ['approved', 'releasing', 'released'];
const submittedStages: readonly Stage[] = ['submitted', 'in_review', ...approvedStages];

const releaseStepKeys = ['listing', 'submit', 'review', 'live'] as const;
export type ReleaseStepKey = (typeof releaseStepKeys)[number];

const failedSteps: Partial<Record<Stage, ReleaseStepKey>> = { failed: 'submit', rejected: 'review' };

/** Apple has it, or has turned it down. */
export const wasSubmitted = (stage: Stage): boolean =>
  stage === 'rejected' || submittedStages.includes(stage);

export function releaseSteps(stage: Stage): StoreStep<ReleaseStepKey>[] {
  const submit = wasSubmitted(stage);
  const done = {
    listing: submit || stage === 'preparing' || stage === 'failed',
    submit,
    review: approvedStages.includes(stage),
    live: stage === 'released',
  };
  return stepsOf(releaseStepKeys, done, failedSteps[stage]);
}

export const isListingEditable = (stage: Stage): boolean =>
  stage !== 'preparing' && !submittedStages.includes(stage);

/** Nothing is done on a stored copy, but a rejection can be worked on before Apple has answered again. */
export const isReleaseHeld = (disabled: boolean, fresh: boolean, stage: Stage | undefined): boolean =>
  disabled || (!fresh && stage !== 'rejected');
