import type { StorePlatform } from '../../../../shared/records/product-code.ts';
import type { BoardBuild, BoardReport } from '../../../../shared/records/publishing/publish-board.ts';
import { nextThing } from '../../../../shared/release/next-thing.ts';
import type { OsPublishStatus } from '../../../../shared/release/os-status.ts';
import type { PublishExtras } from '../../../../shared/release/publish-extras.ts';
import { readyBuildOf, storeRowOf } from '../../../../shared/release/store-rows.ts';
import { lastSubmissionOf } from '../../../../shared/release/submissions.ts';
import { fixRefusal } from '../../builds/build-failure.ts';
import { isRepeatedAccountFailure } from '../../builds/escalation.ts';
import { androidStep } from './android-step.ts';
import { iosStep, type ReviewGate } from './ios-step.ts';
import { buildNew, type NextStep, rebuild } from './next-step.ts';

/** These are put right later, in the store's own forms. */
const ignoredCheckIds = ['ios.payments', 'ios.placeholder', 'ios.tablet', 'android.accountDeletionUrl'];

export interface StepFacts {
  board: BoardReport;
  extras: PublishExtras;
  os: StorePlatform;
  status: OsPublishStatus;
  gate?: ReviewGate;
  /** Google Play's release steps are shown below. */
  androidBelow?: boolean;
  checking?: boolean;
}

export function isSubmittedOk({ board, extras, os }: StepFacts): boolean {
  const submission = lastSubmissionOf(readyBuildOf(board, os), extras.subs);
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

/** `androidBelow`: the steps of Google Play say it further down. */
export function nextStepOf(facts: StepFacts, now = Date.now()): NextStep | 'androidBelow' {
  const { board, extras, os, status, gate = 'ok' } = facts;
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
  if (build) {
    if (isToldBelow(facts)) return 'androidBelow';
    if (!extras.loaded) return { mark: 'working' };
    const last = lastSubmissionOf(build, extras.subs);
    return os === 'android'
      ? androidStep(status, extras.release, last)
      : iosStep(status, extras, gate, last, now);
  }
  if (row?.status !== 'failed') return checkupStep(facts);
  const refusal = row.build && fixRefusal(row.build);
  if (refusal === 'agreement' || isRepeatedAccountFailure(board, os, now))
    return { mark: 'waiting', says: 'pubb.nextEscalated', button: { ...rebuild, quiet: true } };
  return { says: refusal === 'notCode' ? 'pubb.nextFailedRebuild' : 'pubb.nextFailed', button: rebuild };
}

/** Of a newer version that waits to be sent, the steps of Google Play don't tell. */
function isToldBelow({ androidBelow, extras, status }: StepFacts): boolean {
  const { is } = nextThing(status);
  const updateWaits = is === 'andUpdate' || is === 'andUpdateFailed' || is === 'andInternalOnly';
  return androidBelow === true && !(extras.loaded && updateWaits);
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
  const submission = lastSubmissionOf(build, extras.subs);
  if (!build || submission?.status !== 'done' || isOtherVersion(board, build)) return undefined;
  const stage = submission.testflight?.stage;
  if (stage !== 'review' && stage !== 'ready') return undefined;
  return extras.testers ? 'install' : 'testers';
}
