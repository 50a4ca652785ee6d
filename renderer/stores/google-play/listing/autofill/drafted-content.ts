import type { ReleaseFeatures } from '../../../../../shared/bridge/areas/release/play-store.ts';
import type {
  ReleaseContent,
  ReleaseDraft,
} from '../../../../../shared/records/publishing/release-workflow.ts';
import { collectedDataDetails, contentDeclarationDefaults } from '../../../listing/content-defaults.ts';
import type { ReleaseT } from '../../../pieces/release-words.ts';

/** Answers from the app's code what is still open. */
export function draftedContent(
  { content, listing }: ReleaseDraft,
  features: ReleaseFeatures,
  t: ReleaseT,
): ReleaseContent {
  const details = collectedDataDetails(features, t);
  const collects = details ? 'yes' : 'no';
  // in an app that was made elsewhere, a sign-in may have gone unnoticed
  const login = features.auth || features.loginLikely ? 'yes' : features.external ? 'unknown' : 'no';
  return {
    ...content,
    ...contentDeclarationDefaults(content, features, listing.category),
    dataCollection: content.dataCollection === 'unknown' ? collects : content.dataCollection,
    dataDetails: content.dataDetails.trim() ? content.dataDetails : details,
    login: content.login === 'unknown' ? login : content.login,
  };
}

/** What only the App Store's screens and the updates ask for stays, since no fill would bring it back. */
export const clearedDraft = (draft: ReleaseDraft, keepTitle: boolean): ReleaseDraft => ({
  ...draft,
  listing: {
    ...draft.listing,
    title: keepTitle ? draft.listing.title : '',
    shortDescription: '',
    description: '',
    privacyUrl: '',
    screenshots: [],
    featureGraphic: undefined,
    icon: undefined,
    category: undefined,
  },
  content: {
    ...draft.content,
    ads: 'unknown',
    dataCollection: 'unknown',
    audience: 'unknown',
    login: 'unknown',
    news: 'unknown',
    userInteraction: 'unknown',
    dataDetails: '',
    reviewInstructions: '',
    reviewLogin: draft.content.reviewLogin?.auto ? draft.content.reviewLogin : null,
    reviewConfirmed: undefined,
    healthFeatures: [],
    assumed: [],
  },
});
