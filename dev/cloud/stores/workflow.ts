/*
 * Describes where an app stands on its way through Google Play, from its saved release draft or an
 * empty one. The draft is checked for unanswered fields, and these become both the blockers and
 * the setup checklist. The approval, testing and release flags are constants for an app at the
 * very start, so what varies comes from the draft, the revision, the app's package and what the
 * caller passes in.
 */
import type { CloudApp } from '../../../shared/records/cloud-app.ts';
import type {
  ReleaseAsset,
  ReleaseDraft,
  ReleaseWorkflow,
} from '../../../shared/records/release-workflow.ts';
import type { Release } from '../builds/releases.ts';

/**
 * Answers start as 'unknown' and not as a plain no, so that an unanswered question can be told
 * from an answered one. For an app with a name, this draft leads to 13 blockers: seven from the
 * listing and six from the content.
 */
export const emptyDraft = (app: CloudApp): ReleaseDraft => ({
  listing: {
    language: 'en-US',
    title: app.name,
    shortDescription: '',
    description: '',
    supportEmail: '',
    privacyUrl: '',
    screenshots: [],
  },
  content: {
    ads: 'unknown',
    dataCollection: 'unknown',
    login: 'unknown',
    news: 'unknown',
    userInteraction: 'unknown',
    audience: 'unknown',
    dataDetails: '',
    assumed: [],
    reviewInstructions: '',
  },
  markets: { test: [], production: [] },
  testers: [],
  testTrack: 'closed',
  credential: 'own',
});

/** The fields that Google Play still misses. */
function blockersOf({ listing, content }: ReleaseDraft): string[] {
  const aboutHealth = listing.category === 'HEALTH_AND_FITNESS' || listing.category === 'MEDICAL';
  // A truthy value means that the field is settled. Some fields count just under a condition:
  // health features for the two health categories, data details when data is collected, and a
  // review login when the app has a login. An empty health list has length 0 and so still blocks.
  const given = {
    title: listing.title,
    shortDescription: listing.shortDescription,
    description: listing.description,
    category: listing.category,
    healthFeatures: !aboutHealth || content.healthFeatures?.length,
    screenshots: listing.screenshots.length >= 2,
    featureGraphic: listing.featureGraphic,
    privacyUrl: listing.privacyUrl,
    supportEmail: listing.supportEmail,
    ads: content.ads !== 'unknown',
    dataCollection: content.dataCollection !== 'unknown',
    dataDetails: content.dataCollection !== 'yes' || content.dataDetails,
    audience: content.audience !== 'unknown',
    login: content.login !== 'unknown',
    reviewLogin: content.login !== 'yes' || content.reviewLogin?.password,
    news: content.news !== 'unknown',
    userInteraction: content.userInteraction !== 'unknown',
    assumed: content.assumed.length === 0,
  };
  // Keeps the names of the unsettled fields, in the order in which they stand above.
  return Object.entries(given).flatMap(([field, value]) => (value ? [] : [field]));
}

/** The way through Google Play of an app for which nothing was done in the Play Console. */
export function workflowOf(
  app: CloudApp,
  release: Release,
  more: { assets: ReleaseAsset[]; playAppMissing: boolean; hostedPrivacyUrl?: string },
): ReleaseWorkflow {
  // The empty draft is used for this answer and isn't stored in the release.
  const draft = release.draft ?? emptyDraft(app);
  const blockers = blockersOf(draft);
  return {
    ...more,
    revision: release.revision,
    draft,
    listingPush: { pending: false, ok: false, stale: release.revision > 0 },
    marketSelectionSupported: true,
    canApprove: true,
    package: app.android_package ?? '',
    blockers,
    setupChecklist: { missing: blockers, done: 0, total: blockers.length },
    setupApproved: false,
    testersApplied: false,
    testMarketsApplied: false,
    testReady: false,
    reviewApproved: false,
    productionReady: false,
    productionMarketsApplied: false,
    fullyReleased: false,
    play: { tracks: [] },
    requirements: {
      closedTestRequired: true,
      testers: 12,
      days: 14,
      optedInTesters: null,
      source: 'default',
      productionAccess: null,
    },
    closedTest: { daysElapsed: 0, requiredDays: 14, requiredTesters: 12, storeDevices: null },
    testerPool: { joined: false, members: 0, inList: [] },
  };
}
