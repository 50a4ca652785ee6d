import {
  asksForAccount,
  asksForInformation,
  guidelineNumber,
  isUnder,
  type Rejection,
} from './rejection-text.ts';

const rejectionClasses = ['code', 'metadata', 'settings', 'reply'] as const;

/** What has to change: the app, the listing, a setting at Apple's, or nothing but what Apple knows. */
export type RejectionClass = (typeof rejectionClasses)[number];

function classifyGuideline(section: string, description: string): RejectionClass | undefined {
  const under = (guideline: string) => isUnder(guidelineNumber(section), guideline);
  if (under('2.3.6')) return 'settings';
  if (under('2.3')) return 'metadata';
  if (under('2.1') && /information needed/i.test(`${section} ${description}`)) return 'reply';
  if (under('5.1.2')) return 'settings';
  if (under('5.1.1') && section.includes('(i)')) return 'metadata';
  return ['1', '2', '3', '4', '5.1'].some(under) ? 'code' : undefined;
}

/** The guidelines decide that Apple names. `ascState` is Apple's state of the version. */
export function classifyRejection(rejection: Rejection | undefined, ascState?: string): RejectionClass[] {
  const found =
    rejection?.reasons.flatMap((one) => classifyGuideline(one.section, one.description) ?? []) ?? [];
  if (asksForInformation(rejection) || asksForAccount(rejection)) found.push('reply');
  if (!rejection && ascState === 'METADATA_REJECTED') found.push('metadata');
  if (ascState === 'INVALID_BINARY') found.push('code');
  return rejectionClasses.filter((kind) => found.includes(kind));
}
