import { type PrivacyItem, privacyDataTypes } from '../../../../shared/records/publishing/store-choices.ts';

export const collectionOf = (items: readonly PrivacyItem[]): 'yes' | 'no' =>
  items.some(({ off }) => !off) ? 'yes' : 'no';

/** For the first kind of data that the list lacks; none when it has them all. */
export function nextPrivacyItem(items: readonly PrivacyItem[]): PrivacyItem | undefined {
  const category = privacyDataTypes.find((type) => !items.some((item) => item.category === type));
  return category && { category, purposes: ['APP_FUNCTIONALITY'], linked: true };
}

export function privacyProblem(items: readonly PrivacyItem[]): 'dup' | 'needPurpose' | undefined {
  if (new Set(items.map(({ category }) => category)).size < items.length) return 'dup';
  return items.some(({ purposes }) => purposes.length === 0) ? 'needPurpose' : undefined;
}

export const withTrimmedNotes = (items: readonly PrivacyItem[]): PrivacyItem[] =>
  items.map(({ note, ...item }) => (note?.trim() ? { ...item, note: note.trim() } : item));
