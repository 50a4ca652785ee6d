import { guidelineNumber, isUnder, type Rejection, rejectionText } from './rejection-text.ts';

const rejectionClasses = ['code', 'metadata', 'settings', 'reply'] as const;

/** What has to change: the app, the listing, a setting at Apple's, or nothing but what Apple knows. */
export type RejectionClass = (typeof rejectionClasses)[number];

const rejectionClassPatterns: Record<RejectionClass, RegExp> = {
  code: /crash|bug|sign in with apple|account deletion|delete (their|the|an) account|in-app purchase|minimum functionality|did not (work|load)|error message|unresponsive/i,
  metadata: /metadata|screenshot|app name|subtitle|keyword|description|promotional text|marketing/i,
  settings: /age rating|export compliance|content rights|app privacy|privacy label|pricing and availability/i,
  reply:
    /information needed|need additional information|(demo|test) account|(unable to|could not) sign in|sign-in credentials|please (reply|respond)|provide (us with )?(a |the )?(valid )?(demo|login|credentials)/i,
};

function classifyGuideline(section: string, description: string): RejectionClass | undefined {
  const under = (guideline: string) => isUnder(guidelineNumber(section), guideline);
  if (under('2.3.6')) return 'settings';
  if (under('2.3')) return 'metadata';
  if (under('2.1') && /information needed/i.test(`${section} ${description}`)) return 'reply';
  if (under('5.1.2')) return 'settings';
  if (under('5.1.1') && section.includes('(i)')) return 'metadata';
  return ['1', '2', '3', '4', '5.1'].some(under) ? 'code' : undefined;
}

/** The guidelines decide; the wording only where they say nothing. `ascState` is Apple's state of the version. */
export function classifyRejection(rejection: Rejection | undefined, ascState?: string): RejectionClass[] {
  const text = rejectionText(rejection);
  const isWorded = (kind: RejectionClass) => rejectionClassPatterns[kind].test(text);
  const found =
    rejection?.reasons.flatMap((one) => classifyGuideline(one.section, one.description) ?? []) ?? [];
  if (isWorded('reply')) found.push('reply');
  if (found.length === 0) found.push(...rejectionClasses.filter(isWorded));
  if (!rejection && ascState === 'METADATA_REJECTED') found.push('metadata');
  if (ascState === 'INVALID_BINARY') found.push('code');
  return rejectionClasses.filter((kind) => found.includes(kind));
}
