/*
 * Derives the whole App Store view of an app from its stored release, its record and the clock; it
 * stores nothing itself. The newest review gives the stage, finished TestFlight submissions give
 * the builds, and draft, extras and account give what is missing. `act` decides from the same
 * result what is allowed, so a changed rule here changes both what is shown and what is accepted.
 */
import type {
  AppStoreBuild,
  AppStoreExtras,
  AppStoreState,
} from '../../../../shared/records/publishing/app-store-release.ts';
import type { AppleAccountLock } from '../../../../shared/records/publishing/cloud-app.ts';
import type { ReleaseDraft } from '../../../../shared/records/publishing/release-workflow.ts';
import type { StoredApp } from '../../apps.ts';
import { endOf, submissionStatus, timeText } from '../../builds/progress.ts';
import type { Release } from '../../builds/releases.ts';
import type { Cloud } from '../../cloud.ts';
import { assetOf } from '../asset.ts';
import { blockersOf, draftOf } from '../play/workflow.ts';
import { privacyOf } from './app-privacy.ts';
import { appleAccountOf } from './apple-account.ts';
import { appStoreOf } from './change-app-store.ts';
import { ascStateOf, liveReview, preparingStep, reviewStage, submittedAt } from './review-progress.ts';

/** Those in which the listing and the build may change, and a review may begin. */
export const openStages: AppStoreState['stage'][] = ['draft', 'failed', 'rejected'];

export function appStoreState(cloud: Cloud, stored: StoredApp, isOwner = true): AppStoreState {
  const { app, owner } = stored;
  const now = cloud.now();
  const release = cloud.releases.of(app.id);
  const { extras = {} } = release;
  const draft = draftOf(app, release);
  const { reviews, privacyHash } = appStoreOf(release);
  // A followed review counts as none, which puts the next version at draft. `live` below still
  // searches all reviews, so the released version stays known.
  const review = reviews[0]?.followed ? undefined : reviews[0];
  const stage = review ? reviewStage(review, now) : 'draft';
  const step = review && preparingStep(review, now);
  const live = liveReview(reviews, now)?.build;
  const builds = testflightBuilds(release, now);
  // Submissions are stored newest first, so the first build is the latest one sent.
  const [newest] = builds;
  // Undefined when nothing was chosen or the chosen build is not in the list; the newest then
  // takes its place.
  const picked = builds.find(({ ascBuildId }) => ascBuildId === extras.releaseBuildId);
  const account = appleAccountOf(cloud, stored);
  // Compared with false on purpose: having no account at all doesn't count as sharing one.
  const sharedAccount = account?.mine === false;
  const privacy = privacyOf(draft, extras);
  // Any edit that alters the hash undoes the filing, and before a first filing there is no hash to
  // match.
  const privacyDone = privacyHash === privacy.hash;
  const withReviewers = stage === 'submitted' || stage === 'in_review';
  // Once the withdrawal is through, the stage is no longer with the reviewers and this turns false
  // by itself.
  const withdrawing = withReviewers && review?.withdrawnAt !== undefined;
  const hasUpdate = stage === 'released' && newest && newest.ascBuildId !== live?.ascBuildId;
  // In an open stage `build` is what would be sent next, otherwise what the review holds. After
  // 1.0.0 was rejected and 1.0.1 uploaded, `build` is 1.0.1 while `versionString` still says
  // 1.0.0.
  return {
    stage,
    unavailable: whyUnavailable(account, app.asc_app_id, builds),
    step,
    error: stage === 'failed' ? review?.error : undefined,
    ascAppId: app.asc_app_id,
    ascState: ascStateOf(stage, review),
    language: draft.listing.language,
    blockers: missingFields(draft, extras, {
      contact: sharedAccount || cloud.storeAccounts.of(owner, 'apple').hasContact,
      appPrivacy: privacyDone,
      whatsNew: !live || draft.listing.whatsNew?.trim(),
    }),
    builds,
    build: openStages.includes(stage) ? (picked ?? newest) : review?.build,
    buildPicked: Boolean(picked),
    update: hasUpdate ? { version: newest.version ?? '' } : undefined,
    liveVersion: live?.version,
    versionString: stage === 'draft' ? undefined : review?.build.version,
    submittedAt:
      review && !['draft', 'preparing', 'failed'].includes(stage) ? timeText(submittedAt(review)) : undefined,
    canWithdraw: isOwner && withReviewers && !withdrawing,
    withdrawing,
    sharedAccount,
    isOwner,
    extras,
    assets: release.pictures.map((name) => assetOf(cloud, name)),
    privacy,
    privacyDone,
    privacyByRunner: sharedAccount,
    privacyTask: sharedAccount && step === 'privacy' ? { status: 'running' } : undefined,
  };
}

/**
 * A build whose TestFlight step failed is left out, but one that was rejected there still counts.
 */
const testflightBuilds = ({ submissions }: Release, now: number): AppStoreBuild[] =>
  submissions
    .filter((one) => one.track === 'testflight' && submissionStatus(one, now) === 'done')
    .filter((one) => one.testflightFailure?.stage !== 'failed')
    .map((one) => ({
      ascBuildId: one.id,
      version: one.versionName,
      buildNumber: String(one.versionCode),
      at: timeText(endOf(one)),
    }));

function whyUnavailable(
  account: AppleAccountLock | undefined,
  ascAppId: string | undefined,
  builds: AppStoreBuild[],
): AppStoreState['unavailable'] {
  // The first obstacle wins, in the order a person has to clear them: account, its usability, the
  // store's record, a build.
  if (!account) return 'no_account';
  if (!account.usable) return 'account_locked';
  if (!ascAppId) return 'no_asc_app';
  return builds.length === 0 ? 'no_build' : undefined;
}

const askedByBothStores = `title description privacyUrl dataCollection category supportEmail ads login
  userInteraction reviewLogin assumed`.split(/\s+/);

function missingFields(draft: ReleaseDraft, extras: AppStoreExtras, more: Record<string, unknown>): string[] {
  // An empty value means missing, so blank keywords and zero screenshots both block. `whatsNew` is
  // passed as true until a version is live, since a first release needs none.
  const given = { keywords: extras.keywords?.trim(), iosScreenshots: extras.screenshots?.length, ...more };
  return [
    ...blockersOf(draft).filter((field) => askedByBothStores.includes(field)),
    ...Object.entries(given).flatMap(([field, value]) => (value ? [] : [field])),
  ];
}
