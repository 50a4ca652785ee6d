/*
 * Works out which data an app declares for App Privacy and gives the declaration a short hash.
 * Filing stores that hash, and a later mismatch shows that the answers have changed since.
 */
import { createHash } from 'node:crypto';
import type {
  AppStoreExtras,
  AppStoreState,
} from '../../../../shared/records/publishing/app-store-release.ts';
import type { ReleaseDraft } from '../../../../shared/records/publishing/release-workflow.ts';
import type { PrivacyItem } from '../../../../shared/records/publishing/store-choices.ts';

/** The person's own answers, or else what the app's features suggest. */
export function privacyOf(draft: ReleaseDraft, { privacyItems }: AppStoreExtras): AppStoreState['privacy'] {
  // An own list wins even when it is empty or all its items are off; then nothing is collected,
  // and no suggestion steps in.
  const items = privacyItems?.filter(({ off }) => !off) ?? suggestedBy(draft);
  // Purposes are sorted here and the lines below, so reordering the same answers keeps the hash.
  const told = items.map(({ category, purposes, linked }) => `${category} ${purposes.toSorted()} ${linked}`);
  const hash = createHash('sha256').update(told.sort().join('\n')).digest('hex').slice(0, 16);
  return { items, collects: items.length > 0, custom: Boolean(privacyItems), hash };
}

function suggestedBy({ features, content }: ReleaseDraft): PrivacyItem[] {
  const linked = Boolean(features?.auth) || content.login === 'yes';
  const rows = [
    [linked, 'EMAIL_ADDRESS', 'APP_FUNCTIONALITY'],
    [linked, 'USER_ID', 'APP_FUNCTIONALITY'],
    [features?.database || features?.ai, 'OTHER_USER_CONTENT', 'APP_FUNCTIONALITY'],
    [features?.billing, 'PURCHASE_HISTORY', 'APP_FUNCTIONALITY'],
    [features?.analytics, 'PRODUCT_INTERACTION', 'ANALYTICS'],
    [features?.adSdk, 'ADVERTISING_DATA', 'THIRD_PARTY_ADVERTISING'],
  ] as const;
  return rows.flatMap(([applies, category, purpose]) =>
    applies ? [{ category, purposes: [purpose], linked }] : [],
  );
}
