import {
  asksForAccount,
  asksForInformation,
  asksForReviewNotes,
  guidelineNumber,
  isUnder,
  type Rejection,
  rejectionText,
} from './rejection-text.ts';

/** What Apple means, point by point. */
export function rejectionGistKeys(rejection: Rejection | undefined) {
  const text = rejectionText(rejection);
  const cites = (guideline: string) =>
    rejection?.reasons.some(({ section }) => isUnder(guidelineNumber(section), guideline));
  const notes = asksForReviewNotes(rejection);
  const points = [
    ['infoNeeded', asksForInformation(rejection)],
    ['notes', notes],
    ['crash', /crash|bug|did not (work|load)|unresponsive|error message/i.test(text)],
    ['demo', !notes && asksForAccount(rejection)],
    ['metadata', cites('2.3') || /metadata|screenshot/i.test(text)],
    ['privacy', cites('5.1')],
    ['spam', cites('4.3') || /spam/i.test(text)],
    ['iap', cites('3.1')],
    ['minimum', cites('4.2') || /minimum functionality/i.test(text)],
  ] as const;
  return points.flatMap(([key, applies]) => (applies ? [key] : []));
}
