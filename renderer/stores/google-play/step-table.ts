import type { ComponentType } from 'react';
import type { PlayStep } from './rules/steps.ts';

interface StepViews {
  /** Drawn while the step is open and Google Play knows the app. */
  Body?: ComponentType;
  /** How the step's work in Google Play goes, above the body. */
  Progress?: ComponentType;
}

export const stepViews: Record<PlayStep, StepViews> = {
  listing: {},
  testers: {},
  test: {},
  check: {},
  publish: {},
};
