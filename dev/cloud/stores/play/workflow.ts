/*
 * Builds the full picture of a release that the client shows, from the draft, the Play record, the
 * closed test and the submissions delivered so far. `workflowOf` only reads, so tasks that are due
 * have to be finished before it is called. The draft comes from `draftOf`, which fills in an empty
 * one, and `blockersOf` names what that draft still lacks. What depends on the asking user is
 * handed in as `given`.
 */
import type { CloudApp } from '../../../../shared/records/publishing/cloud-app.ts';
import type {
  PlayTrack,
  ReleaseDraft,
  ReleaseWorkflow,
} from '../../../../shared/records/publishing/release-workflow.ts';
import type { StoredApp } from '../../apps.ts';
import { endOf, timeText } from '../../builds/progress.ts';
import type { Release, StoredSubmission } from '../../builds/releases.ts';
import type { Cloud } from '../../cloud.ts';
import { Refusal } from '../../http/router.ts';
import { storeKnows } from '../add-submission.ts';
import { closedTestOf, deliveredToPlay, required } from './closed-test.ts';
import { listingPushAt } from './draft-change.ts';
import { playOf, taskAt } from './tasks.ts';

export const changedElsewhere = () =>
  new Refusal(409, {
    zh: '资料已在别处更新，请刷新后再试',
    en: 'The draft was changed elsewhere. Reload it and try again',
    id: 'Draf sudah diubah di tempat lain (conflict). Muat ulang lalu coba lagi',
  });

/**
 * The empty draft is made anew on each read and isn't stored, so it follows the app's name until a
 * draft is saved.
 */
export const draftOf = (app: CloudApp, release: Release): ReleaseDraft =>
  release.draft ?? emptyDraft(app, release);

/**
 * The app's own package goes first, then that of the first Android build in the list. Without
 * either the answer is an empty text, not an error.
 */
export const packageOf = (app: CloudApp, { builds }: Release): string =>
  app.android_package ?? builds.find(({ platform }) => platform === 'android')?.identifier ?? '';

/**
 * The answers start as 'unknown' and not as 'no', so that `blockersOf` keeps asking until the
 * person has decided.
 */
const emptyDraft = (app: CloudApp, { language = 'en-US' }: Release): ReleaseDraft => ({
  listing: {
    language,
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
export function blockersOf({ listing, content }: ReleaseDraft): string[] {
  // Health features are asked for in these two categories only.
  const aboutHealth = listing.category === 'HEALTH_AND_FITNESS' || listing.category === 'MEDICAL';
  // A field is missing when its value here is falsy, and its key is the name that gets reported.
  // Entries with `||` depend on another answer: without a login no password is asked for, while a
  // login of 'yes' without a password reports `reviewLogin`. One screenshot isn't enough, and a
  // single assumed answer still blocks.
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
  // The names come out in the order of the object above.
  return Object.entries(given).flatMap(([field, value]) => (value ? [] : [field]));
}

/**
 * The checklist takes its total of 11 from this list, and its count goes from 0 to 11 at once when
 * the setup is done.
 */
const declarations =
  'privacy ads access audience government finance health adId dataSafety contentRating category'.split(' ');

/** What depends on who asks, and on addresses that are made when first needed. */
type Given = Pick<
  ReleaseWorkflow,
  'assets' | 'canApprove' | 'testerPool' | 'hostedPrivacyUrl' | 'consoleUrl' | 'joinUrl'
>;

export function workflowOf(cloud: Cloud, stored: StoredApp, given: Given): ReleaseWorkflow {
  // Read once, so that the statuses and the push are judged at the same moment.
  const now = cloud.now();
  const release = cloud.releases.of(stored.app.id);
  const draft = draftOf(stored.app, release);
  const play = playOf(release);
  const { setupDone = false, productionMarketsApplied = false, testStartedAt } = play;
  const { setup, testers, review, prod_access, grant_app } = play.tasks;
  const test = closedTestOf(cloud, release);
  const delivered = deliveredToPlay(release, now);
  // True only while the review task is there and ended without an error. `takeBack` deletes the
  // task when the draft changes, which takes the approval away too.
  const reviewApproved = taskAt(review, now)?.status === 'verified';
  // The setting makes the store refuse access until the task that grants it is verified.
  const forbidden = cloud.settings.playForbidden && taskAt(grant_app, now)?.status !== 'verified';
  const liveAt = test.released && timeText(endOf(test.released));
  // `given` has to come first, because the `joinUrl` further down replaces its own and hides the
  // link until the test is ready. `productionAccess` is null, not false, while the test isn't
  // ready and no application has been accepted for review.
  return {
    ...given,
    revision: release.revision,
    draft,
    listingPush: listingPushAt(play, now),
    marketSelectionSupported: true,
    package: packageOf(stored.app, release),
    playAppMissing: !storeKnows(cloud, stored, { platform: 'android' }),
    joinUrl: test.ready ? given.joinUrl : undefined,
    blockers: blockersOf(draft),
    setupChecklist: { missing: [], done: setupDone ? declarations.length : 0, total: declarations.length },
    setup: taskAt(setup, now),
    testers: taskAt(testers, now),
    review: taskAt(review, now),
    prodAccess: taskAt(prod_access, now),
    ...(setupDone && {
      declarations: { status: 'verified', done: Object.fromEntries(declarations.map((key) => [key, 'ok'])) },
    }),
    setupApproved: setupDone,
    testersApplied: test.testersApplied,
    testMarketsApplied: test.testersApplied,
    testReady: test.ready,
    reviewApproved,
    productionReady: reviewApproved,
    productionMarketsApplied,
    fullyReleased: delivered.some(({ track }) => track === 'production'),
    play: {
      tracks: tracksOf(delivered),
      ...(forbidden && { code: 'forbidden', error: 'Google Play 403: The caller does not have permission' }),
    },
    requirements: {
      closedTestRequired: true,
      ...required,
      optedInTesters: test.optedIn,
      source: test.ready ? 'console' : 'default',
      productionAccess: test.ready || play.productionAccessAt ? test.productionState === 'granted' : null,
    },
    closedTest: {
      startedAt: testStartedAt === undefined ? undefined : timeText(testStartedAt),
      daysElapsed: test.days,
      requiredDays: required.days,
      requiredTesters: required.testers,
      storeDevices: null,
    },
    testersReview: test.ready ? { state: 'live', since: liveAt, liveAt } : undefined,
    audit: { productionState: test.productionState },
  };
}

/** Each track holds its newest release. */
const tracksOf = (delivered: StoredSubmission[]): PlayTrack[] =>
  [...Map.groupBy(delivered, ({ track }) => track)].map(([track, onIt]) => ({
    track,
    releases: onIt
      .slice(0, 1)
      .map(({ versionCode }) => ({ status: 'completed', versionCodes: [versionCode] })),
  }));
