import { cutText } from '../../../shared/text/cut-text.ts';

type Named = { message: string };

/** Of a turn's snapshot, by the person's own words. */
export const turnCommitMessage = (words: string): string =>
  `turn: ${cutText(words.replace(/\s+/g, ' '), 80)}`;

export const isTurnCommit = ({ message }: Named): boolean => message.startsWith('turn: ');

/** Of what the person has changed outside Tova. */
export const isOutsideEdit = ({ message }: Named): boolean => message.startsWith('external: ');

/** Of a product that comes back from the cloud without its earlier versions. */
export const restoreCommitMessage = 'restore from cloud';

export const isRestoreCommit = ({ message }: Named): boolean => message === restoreCommitMessage;
