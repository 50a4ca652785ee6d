import type { PublishKey } from '../../../release/progress/os-texts.ts';
import { remedyFor } from '../../../ui/errors/release-errors.ts';
import type { SignKind } from '../../../ui/signs/sign-kind.ts';

/** What a step's button does, always about the shown system and its ready build. */
export type StepAct = 'reload' | 'check' | 'build' | 'submit' | 'register' | 'steps' | 'publish' | 'console';

export interface StepButton {
  label: PublishKey;
  act: StepAct;
  quiet?: true;
}

/** The one thing to do or to wait for, as data. */
export interface NextStep {
  /** Without one it is the next step. */
  mark?: SignKind;
  says?: PublishKey;
  values?: Record<string, string | number | undefined>;
  /** Fainter, under it. */
  hint?: PublishKey;
  /** What the store answered. */
  storeError?: string;
  upload?: { phase: PublishKey; minutes: number };
  /** TestFlight's public install link. */
  link?: string;
  button?: StepButton;
  /** Beside it, and never filled. */
  second?: StepButton;
}

export const buildNew: StepButton = { label: 'pubb.buildNew', act: 'build' };
export const rebuild: StepButton = { label: 'pubb.rebuild', act: 'build' };
export const resubmit: StepButton = { label: 'pubb.resubmit', act: 'submit' };

/** What helps after a store has refused a package. */
export function afterRefusal(refusal = ''): StepButton | undefined {
  const remedy = remedyFor(refusal);
  return remedy && (remedy === 'rebuild' ? rebuild : resubmit);
}
