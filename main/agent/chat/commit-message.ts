import { cutText } from '../../../shared/text/cut-text.ts';

/** Of a turn's snapshot, by the person's own words. */
export const turnCommitMessage = (words: string): string =>
  `turn: ${cutText(words.replace(/\s+/g, ' '), 80)}`;
