import type { StorePlatform } from '../../../../shared/records/product-code.ts';
import type { BoardBuild, BoardReport } from '../../../../shared/records/publishing/publish-board.ts';
import { type NextName, nextOfBuild, nextThing } from '../../../../shared/release/next-thing.ts';
import type { PublishExtras } from '../../../../shared/release/publish-extras.ts';
import { readyBuildOf, storeRowOf } from '../../../../shared/release/store-rows.ts';
import { lastSubmissionOf } from '../../../../shared/release/submissions.ts';
import type { PublishTranslate } from '../../../release/progress/os-texts.ts';
import { cardWords, wholeCard } from '../now/cards/card-words.ts';
import type { FocusCardSpec } from '../now/cards/focus-card-spec.ts';
import { type StoreFacts, storeCards } from './store-cards.ts';

export type StepFacts = Omit<StoreFacts, 'last' | 'now'>;

export function isSubmittedOk({ board, extras, status }: Omit<StepFacts, 'gate'>): boolean {
  const submission = lastSubmissionOf(readyBuildOf(board, status.os), extras.subs);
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

/** The steps of Google Play, which stand below, tell all but these. */
const aboutUpdate: readonly NextName[] = ['andUpdate', 'andUpdateFailed', 'andInternalOnly'];

/** What comes next on the build's way to its store; `androidBelow` where the steps of Google Play say it. */
export function nextStepOf(
  facts: StepFacts,
  t: PublishTranslate,
  now = Date.now(),
): FocusCardSpec | 'androidBelow' {
  const { board, extras, status } = facts;
  const { newCommits, buildsUnavailable } = board;
  const words = cardWords(t, 'store');
  const build = readyBuildOf(board, status.os);
  if (newCommits && !buildsUnavailable && (!build || extras.loaded) && !isSubmittedOk(facts)) {
    const title = t('pubb.nextNewCommits', { n: newCommits });
    return { sign: 'next', title, primary: words.button('pubb.buildNew', 'build') };
  }
  if (build && isOtherVersion(board, build)) {
    const names = { want: board.source.versionOverride ?? '', got: build.version_name ?? '' };
    const title = t('pubb.staleVersion', names);
    return { sign: 'next', title, primary: words.button('pubb.rebuild', 'build') };
  }
  if (build && status.os === 'android' && !(extras.loaded && aboutUpdate.includes(nextThing(status).is)))
    return 'androidBelow';
  if (build && !extras.loaded) return { sign: 'working', title: t('pubb.loadingBoard') };
  const next = nextOfBuild(status);
  const last = lastSubmissionOf(build, extras.subs);
  return wholeCard(storeCards[next.is]?.({ ...facts, last, now }, words) ?? {}, next, status, t);
}

/** The step sends the person to the checkup's list. */
export const isAboutCheckup = (step: ReturnType<typeof nextStepOf>): boolean =>
  typeof step === 'object' && step.others?.some(({ act }) => act === 'checkup') === true;

/** What belongs under the step once TestFlight has the build. */
export function storePanelOf(
  board: BoardReport,
  extras: PublishExtras,
  os: StorePlatform,
): 'testers' | 'install' | undefined {
  const build = os === 'ios' ? readyBuildOf(board, os) : undefined;
  const submission = lastSubmissionOf(build, extras.subs);
  if (!build || submission?.status !== 'done' || isOtherVersion(board, build)) return undefined;
  const stage = submission.testflight?.stage;
  if (stage !== 'review' && stage !== 'ready') return undefined;
  return extras.testers ? 'install' : 'testers';
}
