import { replaceProductName } from '../../../../shared/products/product-names.ts';
import type { AppStoreExtras } from '../../../../shared/records/publishing/app-store-release.ts';
import type { ReleaseDraft } from '../../../../shared/records/publishing/release-workflow.ts';

/** The first old name is the one in the stores. */
export interface Names {
  from: string[];
  store: string;
  short: string;
}

/** The texts that may carry an app's name, and how long each may be. */
export const limits = {
  shortDescription: 80,
  description: 4000,
  whatsNew: 500,
  reviewInstructions: 4000,
  subtitle: 30,
  keywords: 100,
  betaDescription: 4000,
  whatToTest: 4000,
  privacy: Number.POSITIVE_INFINITY,
};
export type TextKey = keyof typeof limits;

export const isTextKey = (key: string): key is TextKey => Object.hasOwn(limits, key);

/** The record in which a text of the listing stands. */
export function holderOf(
  key: Exclude<TextKey, 'privacy'>,
  { listing, content }: ReleaseDraft,
  extras: AppStoreExtras,
): Partial<Record<TextKey, string>> {
  if (key === 'subtitle' || key === 'keywords') return extras;
  return key === 'shortDescription' || key === 'description' || key === 'whatsNew' ? listing : content;
}

const tagline = /(?<=\S)\s*(?:[:：]| [-–—] ).*/;

/** The store's name becomes the new one, any other the short one. A new name that stands already is left whole. */
export function renamed(text: string, { from, store, short }: Names): string {
  const [listed = store] = from;
  // In the middle of a sentence a name stands without its tagline.
  const [oldBare, newBare] = [listed.replace(tagline, ''), store.replace(tagline, '')];
  const becomes = new Map([...from, short].map((name) => [name, short]))
    .set(listed, store)
    .set(oldBare, newBare)
    .set(newBare, newBare)
    .set(store, store);
  const names = [...becomes].sort(([a], [b]) => b.length - a.length);
  // Each name first gives way to a mark, so that none is found again inside another's replacement.
  const markOf = (at: number) => String.fromCodePoint(0x10_fff0 + at);
  const marked = names.reduce((so, [name], at) => replaceProductName(so, name, markOf(at)).text, text);
  return names.reduce((so, [, to], at) => so.replaceAll(markOf(at), () => to), marked);
}
