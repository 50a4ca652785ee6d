import { fieldOf } from '../../../../shared/as-object.ts';
import type { PrivacyItem } from '../../../../shared/records/publishing/store-choices.ts';

/** What can be said to the stores without reading code: only what follows from the features and files named. */

const needed = (category: PrivacyItem['category']): PrivacyItem => ({
  category,
  purposes: ['APP_FUNCTIONALITY'],
  linked: true,
});

const dataOfFeatures: [features: string[], items: PrivacyItem[]][] = [
  [
    ['auth', 'loginLikely'],
    [needed('EMAIL_ADDRESS'), needed('USER_ID')],
  ],
  [['billing'], [needed('PURCHASE_HISTORY')]],
  [['database', 'ai'], [needed('OTHER_USER_CONTENT')]],
  [['analytics'], [{ category: 'PRODUCT_INTERACTION', purposes: ['ANALYTICS'], linked: false }]],
  [['adSdk'], [{ category: 'DEVICE_ID', purposes: ['THIRD_PARTY_ADVERTISING'], linked: true }]],
];

export const privacyItems = (hints: unknown): PrivacyItem[] =>
  dataOfFeatures.flatMap(([features, items]) =>
    features.some((name) => fieldOf(hints, name) === true) ? items : [],
  );

const accessOf: Record<string, string> = {
  media: 'the photos and videos on the device',
  backgroundLocation: 'the location while the app is not on the screen',
  contacts: 'the contacts on the device',
  smsCallLog: 'text messages or the call log',
};

/** An outline for the owner to finish, where some code has to do with the permission. */
export function declaration(appName: string, kind: string, excerpts: string): string {
  const files = excerpts.match(/(?<=^# )\S+\.(?:[tj]sx?|mjs|kt|java|dart)$/gm)?.slice(0, 3);
  if (!files) return `NOT_CORE No code of ${appName} has to do with this permission.`;
  return `${appName} needs access to ${accessOf[kind]} for one of its core features. [TO CONFIRM: name the feature (see ${files.join(', ')}), say what the user sees, and why it can't work without this access.]`;
}
