import type { StorePlatform } from '../../../../shared/records/product-code.ts';
import type { BoardBuild, BoardReport } from '../../../../shared/records/publishing/publish-board.ts';
import type { PublishExtras } from '../../../release/caches/extras-cache.ts';
import type { OsPublishStatus } from '../../../release/progress/os-status.ts';
import { readyBuildOf, storeRowOf } from '../../../release/progress/store-rows.ts';
import { isTestflightUploading, latestSubmissionFor } from '../../../release/progress/submissions.ts';
import { fixRefusal } from '../../builds/build-failure.ts';
import { isRepeatedAccountFailure } from '../../builds/escalation.ts';
import { buildNew, type NextStep, rebuild } from './next-step.ts';
import { ascMissingStep, submissionStep } from './submission-step.ts';

const reviewGateKeys = {
  missingAccount: 'pubb.loginMissing',
  unconfirmed: 'pubb.loginUnconfirmed',
  mismatch: 'pubb.loginMismatch',
  confirm: 'pubb.loginConfirm',
} as const;

/** These are put right later, in the store's own forms. */
const ignoredCheckIds = ['ios.payments', 'ios.placeholder', 'ios.tablet', 'android.accountDeletionUrl'];

export interface StepFacts {
  board: BoardReport;
  extras: PublishExtras;
  os: StorePlatform;
  status: OsPublishStatus;
  /** What is still to be said to Apple's reviewer. */
  gate?: keyof typeof reviewGateKeys | 'ok';
  /** Google Play's release steps are shown below. */
  androidBelow?: boolean;
  checking?: boolean;
}

export function isSubmittedOk({ board, extras, os }: StepFacts): boolean {
  const submission = latestSubmissionFor(extras.subs, readyBuildOf(board, os));
  if (!submission) return false;
  const stage = submission.testflight?.stage;
  return submission.status !== 'failed' && stage !== 'rejected' && stage !== 'failed';
}

/** The person has asked for another version than the build carries, and a new build would carry it. */
export function isOtherVersion(board: BoardReport, { platform, version_name }: BoardBuild): boolean {
  const { versionOverride: wanted } = board.source;
  return Boolean(
    wanted && version_name && wanted !== version_name && storeRowOf(board, platform)?.version === wanted,
  );
}

/** `android`: the steps of Google Play say it. `androidBelow`: they do so further down. */
export function nextStepOf(facts: StepFacts, now = Date.now()): NextStep | 'android' | 'androidBelow' {
  const { board, extras, os } = facts;
  if (board.buildsUnavailable)
    return {
      says: 'pubb.buildsUnavailable',
      button: { label: 'pubb.retryLoad', act: 'reload', quiet: true },
    };
  const row = storeRowOf(board, os);
  const build = readyBuildOf(board, os);
  if (board.newCommits && (!build || extras.loaded) && !isSubmittedOk(facts))
    return { says: 'pubb.nextNewCommits', values: { n: board.newCommits }, button: buildNew };
  if (row?.status === 'building') return { mark: 'working', says: 'pubb.nextBuilding' };
  if (build && isOtherVersion(board, build)) {
    const values = { want: board.source.versionOverride ?? '', got: build.version_name ?? '' };
    return { says: 'pubb.staleVersion', values, button: rebuild };
  }
  if (build) return os === 'android' ? androidStep(facts) : iosStep(facts, build, now);
  if (row?.status !== 'failed') return checkupStep(facts);
  const refusal = row.build && fixRefusal(row.build);
  if (refusal === 'agreement' || isRepeatedAccountFailure(board, os, now))
    return { mark: 'waiting', says: 'pubb.nextEscalated', button: { ...rebuild, quiet: true } };
  return { says: refusal === 'notCode' ? 'pubb.nextFailedRebuild' : 'pubb.nextFailed', button: rebuild };
}

function androidStep({ extras, status, androidBelow }: StepFacts): ReturnType<typeof nextStepOf> {
  const { who, step, codeAhead, update, updateBlocked } = status;
  const updateWaits = who === 'you' && !codeAhead && (update?.sent === false || updateBlocked !== undefined);
  if (androidBelow && !(extras.loaded && updateWaits)) return 'androidBelow';
  if (!extras.loaded) return { mark: 'working' };
  return who === 'tova' && step === 'playApp' ? { mark: 'working', says: 'focus.h.playCreating' } : 'android';
}

function iosStep({ board, extras, gate = 'ok' }: StepFacts, build: BoardBuild, now: number): NextStep {
  const submission = latestSubmissionFor(extras.subs, build);
  if (submission)
    return submissionStep(
      submission,
      { ...extras, isBehind: Boolean(storeRowOf(board, 'ios')?.codeAhead) },
      now,
    );
  if (gate !== 'ok' && extras.loaded) return { says: reviewGateKeys[gate] };
  const registering = ascMissingStep(extras.blocked);
  if (registering) return registering;
  if (!extras.loaded) return { mark: 'working' };
  if (isTestflightUploading(build, extras.subs, board.tfAutoUpload, now))
    return { mark: 'working', says: 'pubb.nextAutoUploading' };
  return { says: 'pubb.nextSubmitIos', button: { label: 'pubb.submitIos', act: 'submit' } };
}

function checkupStep({ board: { check }, os, checking }: StepFacts): NextStep {
  if (!check && checking) return { mark: 'working', says: 'pubb.checking' };
  if (!check) return { says: 'pubb.nextCheck', button: { label: 'pubb.runCheck', act: 'check' } };
  const n = check.items
    .filter(({ id, status }) => status === 'fail' && !ignoredCheckIds.includes(id))
    .filter(({ id, target }) => target === os || target === 'web' || id.startsWith('common.')).length;
  return n > 0
    ? {
        says: 'pubb.nextFix',
        values: { n },
        button: { label: 'pubb.buildAnyway', act: 'build', quiet: true },
      }
    : { says: 'pubb.nextReady', button: { label: 'pubb.buildNow', act: 'build' } };
}

/** The step sends the person to the checkup's list. */
export const isAboutCheckup = (step: ReturnType<typeof nextStepOf>): boolean =>
  typeof step === 'object' && step.says === 'pubb.nextFix';

/** What belongs under the step once TestFlight has the build. */
export function storePanelOf({
  board,
  extras,
  os,
}: Pick<StepFacts, 'board' | 'extras' | 'os'>): 'testers' | 'install' | undefined {
  const build = os === 'ios' ? readyBuildOf(board, os) : undefined;
  const submission = latestSubmissionFor(extras.subs, build);
  if (!build || submission?.status !== 'done' || isOtherVersion(board, build)) return undefined;
  const stage = submission.testflight?.stage;
  if (stage !== 'review' && stage !== 'ready') return undefined;
  return extras.testers ? 'install' : 'testers';
}
