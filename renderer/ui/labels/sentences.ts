import { windowLocale } from '../language/locale.ts';

/** Sentences that follow each other. A Chinese full stop is as wide as a letter, and needs no space behind it. */
export const sentences = (...all: readonly string[]): string =>
  all.filter(Boolean).join(windowLocale() === 'zh' ? '' : ' ');
