import { messageOf } from '../../operations/errors.ts';

/** For a step whose failure must not fail what the person asked for. */
export const bestEffort = (step: Promise<unknown>): Promise<unknown> =>
  step.catch((error: unknown) => console.warn('[git] A step was left out:', messageOf(error)));
