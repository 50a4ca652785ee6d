import type { ReviewRejection } from '../../../../../shared/bridge/areas/release/app-store.ts';

/** Apple's words, as they were read or pasted. */
export type Rejection = Extract<ReviewRejection, { status: 'ok' }>;

/** Apple names the guideline above each of its points. */
export function pastedRejection(pasted: string): Rejection | undefined {
  const text = pasted.trim();
  const headings = text.match(/^Guideline \d.*/gm) ?? [];
  const reasons = headings.map((section) => ({ section, description: '' }));
  return text ? { status: 'ok', at: null, text, reasons } : undefined;
}

export function rejectionText(rejection: Rejection | undefined): string {
  if (!rejection) return '';
  const reasons = rejection.reasons.map(({ section, description }) => `${section} ${description}`);
  return [...reasons, rejection.text].join('\n');
}

export const guidelineNumber = (section: string): string => /\d+(\.\d+)*/.exec(section)?.[0] ?? '';

/** 2.3.1 lies under 2.3; 2.30 does not. */
export const isUnder = (number: string, guideline: string): boolean =>
  `${number}.`.startsWith(`${guideline}.`);

const says =
  (words: RegExp) =>
  (rejection: Rejection | undefined): boolean =>
    words.test(rejectionText(rejection));

export const asksForInformation = says(/information needed|additional information/i);
export const asksForAccount = says(/(demo|test) account|(unable to|could not) sign in|credentials/i);
export const asksForReviewNotes = says(/notes? field|App Review Information/i);
export const asksForVideo = says(
  /screen[ -]?recording|demo(nstration)? video|video (of|showing|demonstrat)|record(ing)? (of )?(the|your) app|录屏|屏幕录制/i,
);
