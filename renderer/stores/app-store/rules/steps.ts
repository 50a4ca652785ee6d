import type { AppStoreState } from '../../../../shared/records/publishing/app-store-release.ts';

type Stage = AppStoreState['stage'];

export const approvedStages: readonly Stage[] = ['approved', 'releasing', 'released'];
const submittedStages: readonly Stage[] = ['submitted', 'in_review', ...approvedStages];

export type ReleaseStepKey = 'listing' | 'submit' | 'review' | 'live';

export interface ReleaseStepState {
  key: ReleaseStepKey;
  state: 'done' | 'now' | 'todo' | 'fail';
}

const steps: readonly { key: ReleaseStepKey; doneIn: readonly Stage[]; failsIn?: Stage }[] = [
  { key: 'listing', doneIn: ['preparing', 'failed', 'rejected', ...submittedStages] },
  { key: 'submit', doneIn: ['rejected', ...submittedStages], failsIn: 'failed' },
  { key: 'review', doneIn: approvedStages, failsIn: 'rejected' },
  { key: 'live', doneIn: ['released'] },
];

export function releaseStepStates({ stage }: Pick<AppStoreState, 'stage'>): ReleaseStepState[] {
  const current = steps.find(({ doneIn }) => !doneIn.includes(stage));
  return steps.map((step) => {
    if (step.failsIn === stage) return { key: step.key, state: 'fail' };
    return { key: step.key, state: step.doneIn.includes(stage) ? 'done' : step === current ? 'now' : 'todo' };
  });
}

export const currentReleaseStep = (states: readonly ReleaseStepState[]): ReleaseStepKey =>
  states.find(({ state }) => state === 'fail' || state === 'now')?.key ?? 'live';

export const isListingEditable = (stage: Stage): boolean =>
  stage !== 'preparing' && !submittedStages.includes(stage);

/** Nothing is done on a stored copy, but a rejection can be worked on before Apple has answered again. */
export const isReleaseHeld = (disabled: boolean, fresh: boolean, stage: Stage | undefined): boolean =>
  disabled || (!fresh && stage !== 'rejected');
