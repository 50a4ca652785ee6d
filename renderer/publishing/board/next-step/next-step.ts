import type { PublishKey } from '../../../release/progress/os-texts.ts';

/** What a step's button does, always about the shown system and its ready build. */
export type StepAct = 'reload' | 'check' | 'build' | 'submit' | 'register';

/** The one thing to do or to wait for, as data. */
export interface NextStep {
  /** `working`: Tova or the cloud is at it. `waiting`: the store has the turn. */
  mark?: 'working' | 'waiting' | 'failed';
  says?: PublishKey;
  values?: Record<string, string | number>;
  /** Fainter, under it. */
  hint?: PublishKey;
  /** What the store answered. */
  storeError?: string;
  upload?: { phase: PublishKey; minutes: number };
  /** TestFlight's public install link. */
  link?: string;
  button?: { label: PublishKey; act: StepAct; quiet?: true };
}

export const buildNew: NextStep['button'] = { label: 'pubb.buildNew', act: 'build' };
export const rebuild = { label: 'pubb.rebuild', act: 'build' } as const satisfies NextStep['button'];
export const resubmit: NextStep['button'] = { label: 'pubb.resubmit', act: 'submit' };
