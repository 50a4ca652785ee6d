import type { StorePlatform } from '../records/product-code.ts';
import type { BoardReport } from '../records/publishing/publish-board.ts';
import type { ReleaseWorkflow } from '../records/publishing/release-workflow.ts';
import { hasCompletedTestRelease } from './closed-test.ts';
import type { PublishExtras } from './publish-extras.ts';
import { type StoreStep, stepsOf } from './steps.ts';
import { readyBuildOf, storeRowOf } from './store-rows.ts';
import { lastSubmissionOf, testflightStage } from './submissions.ts';

const iosStepKeys = ['build', 'review', 'upload', 'process', 'testers', 'link'] as const;
const androidStepKeys = ['build', 'playApp', 'listing', 'testers', 'test', 'testDays', 'live'] as const;

type IosStepKey = (typeof iosStepKeys)[number];
type AndroidStepKey = (typeof androidStepKeys)[number];
export type StoreStepKey = IosStepKey | AndroidStepKey;

/** While Google Play is still being set up, newer code is no reason to build again. */
export const isPlaySetupStep = (os: StorePlatform, step: StoreStepKey | undefined): boolean =>
  os === 'android' && (step === 'playApp' || step === 'listing' || step === 'testers');

/** The way of the newest build to its testers. */
export function iosSteps(
  board: BoardReport,
  { subs, testers, release, appStore }: PublishExtras,
): StoreStep<IosStepKey>[] | undefined {
  const row = storeRowOf(board, 'ios');
  if (!row) return undefined;
  const build = readyBuildOf(board, 'ios');
  const submission = lastSubmissionOf(build, subs);
  const stage = testflightStage(submission);
  const done = {
    build: Boolean(build),
    review: Boolean(release?.draft.content.reviewConfirmed || submission),
    upload: Boolean(stage),
    process: Boolean(stage) && stage !== 'processing' && stage !== 'failed',
    // Who is in the store already may go on without any.
    testers: Boolean(testers || appStore?.liveVersion || appStore?.stage === 'released'),
    link: stage === 'ready',
  };
  const keys = iosStepKeys.filter((key) => key !== 'review' || release);
  if (row.status === 'failed') return stepsOf(keys, done, 'build');
  return stepsOf(keys, done, stage === 'rejected' ? 'link' : stage === 'failed' ? 'process' : undefined);
}

function androidStepFlags(
  board: BoardReport,
  release: ReleaseWorkflow | undefined,
): Record<AndroidStepKey, boolean> {
  const { requirements, audit, fullyReleased, setupApproved, setupChecklist, testersApplied } = release ?? {};
  const mayGoLive = requirements?.productionAccess || audit?.productionState === 'granted' || fullyReleased;
  return {
    build: Boolean(readyBuildOf(board, 'android')),
    playApp: Boolean(release && !release.playAppMissing && release.play?.code !== 'not_created'),
    listing: Boolean(setupApproved && !setupChecklist?.missing?.length),
    testers: Boolean(testersApplied),
    test: hasCompletedTestRelease(release),
    testDays: Boolean(requirements?.closedTestRequired === false || mayGoLive),
    live: Boolean(fullyReleased),
  };
}

/** The way of the app into Google Play. */
export function androidSteps(
  board: BoardReport,
  release: ReleaseWorkflow | undefined,
): StoreStep<AndroidStepKey>[] | undefined {
  if (!storeRowOf(board, 'android')) return undefined;
  const done = androidStepFlags(board, release);
  const keys = androidStepKeys.filter(
    (key) => key !== 'testDays' || release?.requirements?.closedTestRequired !== false,
  );
  // An app that is being tested, or that people can get, has all that comes before, wherever it was done.
  const before = { playApp: true, listing: true, testers: true, test: true };
  return stepsOf(keys, done.test || done.live ? { ...done, ...before } : done);
}
