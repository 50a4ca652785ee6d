import type { ListingCopy } from '../../../../../shared/bridge/areas/release/play-store.ts';
import type { AppStoreExtras } from '../../../../../shared/records/publishing/app-store-release.ts';
import type { ReleaseDraft } from '../../../../../shared/records/publishing/release-workflow.ts';
import type { StoreLanguage } from '../../../../../shared/records/publishing/store-choices.ts';
import { cutText } from '../../../../../shared/text/cut-text.ts';
import { shortDescriptionOf } from '../../../listing/draft-texts.ts';

export const textLimits = { title: 30, subtitle: 30, description: 4000, keywords: 100 } as const;
type TextName = keyof typeof textLimits;
const textNames: readonly TextName[] = ['title', 'subtitle', 'description', 'keywords'];

export type TextForm = Record<TextName, string> & { language: StoreLanguage };

export const textFormOf = ({ listing }: ReleaseDraft, { subtitle, keywords }: AppStoreExtras): TextForm => ({
  language: listing.language,
  title: listing.title,
  description: listing.description,
  subtitle: subtitle ?? '',
  keywords: keywords ?? '',
});

export const canSaveTexts = ({ title, description, keywords }: TextForm): boolean =>
  [title, description, keywords].every((text) => text.trim());

/** `registered`: App Store Connect knows the app, so only renaming changes a name that it has. */
export function withTexts(
  draft: ReleaseDraft,
  changes: Partial<TextForm>,
  registered: boolean,
): ReleaseDraft {
  const { listing } = draft;
  const { language = listing.language, title = listing.title, description = listing.description } = changes;
  const short = language === listing.language ? listing.shortDescription : '';
  return {
    ...draft,
    listing: {
      ...listing,
      language,
      title: registered && listing.title ? listing.title : title.trim(),
      description: description.trim(),
      shortDescription: shortDescriptionOf(short, description),
    },
  };
}

export const textsToWrite = (form: TextForm, rewrite: boolean, registered: boolean): TextName[] =>
  textNames.filter((name) => !form[name].trim() || (rewrite && !(registered && name === 'title')));

/** A text that the model left out stays as it is. */
export function suggestedTexts(names: readonly TextName[], copy: ListingCopy): Partial<TextForm> {
  const offered = { ...copy, subtitle: copy.iosSubtitle, keywords: copy.iosKeywords };
  const texts: Partial<TextForm> = {};
  for (const name of names) if (offered[name]) texts[name] = cutText(offered[name], textLimits[name]);
  return texts;
}
