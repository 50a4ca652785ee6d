import type { ComponentType } from 'react';
import { ClosedTestPipeline } from './closed-test/closed-test-pipeline.tsx';
import { ClosedTestStep } from './closed-test/closed-test-step.tsx';
import { CheckStep } from './go-live/check-step.tsx';
import { PublishStep } from './go-live/publish-step.tsx';
import { ListingStep } from './listing/listing-step.tsx';
import { SetupProgress } from './listing/setup-progress.tsx';
import type { PlayStep } from './rules/steps.ts';
import { TestersStep } from './testers/testers-step.tsx';
import { TestersSyncProgress } from './testers/testers-sync-progress.tsx';

interface StepViews {
  /** Drawn while the step is open and Google Play knows the app. */
  Body?: ComponentType;
  /** How the step's work in Google Play goes, above the body. */
  Progress?: ComponentType;
}

export const stepViews: Record<PlayStep, StepViews> = {
  listing: { Body: ListingStep, Progress: SetupProgress },
  testers: { Body: TestersStep, Progress: TestersSyncProgress },
  test: { Body: ClosedTestStep, Progress: ClosedTestPipeline },
  check: { Body: CheckStep },
  publish: { Body: PublishStep },
};
