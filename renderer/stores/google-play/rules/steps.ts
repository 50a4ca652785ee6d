/** In the order in which they are shown. */
export const releaseStepOrder = ['listing', 'testers', 'test', 'check', 'publish'] as const;
export type PlayStep = (typeof releaseStepOrder)[number];

export const stepNumber = (step: PlayStep): number => releaseStepOrder.indexOf(step) + 1;
