import { fieldOf } from '../../../../../shared/as-object.ts';
import { readStored, writeStored } from '../../../../ui/hooks/stored.ts';

const storageKey = 'tova-apple-enroll';

export const enrolModes = ['have', 'apply', 'later'] as const;
/** Those that are ticked; the fifth is the wait for Apple. */
export const enrolSteps = ['s1', 's2', 's3', 's4'] as const;
export type EnrolStep = (typeof enrolSteps)[number];

export interface EnrolState {
  done: EnrolStep[];
  mode?: (typeof enrolModes)[number];
  submitted?: boolean;
}

/** Anything that isn't an enrolment starts the guide afresh. */
export function loadEnrolment(text = readStored(storageKey)): EnrolState {
  let stored: unknown;
  try {
    stored = JSON.parse(text ?? '');
  } catch {
    return { done: [] };
  }
  const done = fieldOf(stored, 'done');
  if (!Array.isArray(done)) return { done: [] };
  return {
    done: enrolSteps.filter((step) => done.includes(step)),
    mode: enrolModes.find((mode) => mode === fieldOf(stored, 'mode')),
    submitted: fieldOf(stored, 'submitted') === true,
  };
}

export const saveEnrolment = (state: EnrolState): void => writeStored(storageKey, JSON.stringify(state));

export const enrolProgress = ({ done, submitted }: EnrolState) => ({
  ticked: done.length + (submitted ? 1 : 0),
  next: enrolSteps.find((step) => !done.includes(step)) ?? 's5',
});
