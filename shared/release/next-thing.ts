import type { publishMessages } from '../messages/publish/publish-messages.ts';
import type { MessageKey, MessageParams, Translate } from '../messages/translate.ts';
import type { AppStoreState } from '../records/publishing/app-store-release.ts';
import { rejectedWithNewerBuild, submitBlockers, updateInAppStore } from './app-store-stage.ts';
import type { OsFacts } from './os-facts.ts';
import { stateOf } from './steps.ts';
import { isPlaySetupStep } from './store-steps.ts';

/** What a next thing is marked as says whose turn it is: the person's, Tova's, the store's, or nobody's. */
const turns = {
  next: 'you',
  due: 'you',
  failed: 'you',
  working: 'tova',
  waiting: 'store',
  passed: undefined,
  empty: undefined,
} as const;

type Mark = keyof typeof turns;
export type Turn = (typeof turns)[Mark];

/** How one system of an app stands, with the server that belongs to it. */
export type Standing = OsFacts & { isServerBehind?: boolean; deploying?: boolean };

/** A build that Apple has processed, or a release that was begun: from then on the App Store has its say. */
export const hasReachedAppStore = ({ steps, release }: Pick<OsFacts, 'steps' | 'release'>): boolean =>
  stateOf(steps, 'process') === 'done' || (release?.stage ?? 'draft') !== 'draft';

const isAt = (at: Standing, ...stages: AppStoreState['stage'][]): boolean =>
  at.release !== undefined &&
  !at.release.unavailable &&
  hasReachedAppStore(at) &&
  stages.includes(at.release.stage);

const updateOf = ({ release }: Standing) =>
  release && !release.unavailable ? updateInAppStore(release) : undefined;

/** Testers have it, or Apple is about to let them: time for the App Store. */
const isTested = ({ state, step, failed }: Standing): boolean =>
  state === 'done' || (!failed && (step === 'process' || step === 'link'));

const lacksWords = ({ release }: Standing) => submitBlockers(release?.blockers ?? []).length > 0;

/** Newer code waits while a store is at work, or Google Play is being set up. */
const callsForBuild = ({ os, step, codeAhead, live, failed, refused }: Standing): boolean =>
  codeAhead > 0 &&
  !isPlaySetupStep(os, step) &&
  (live || failed || refused || !(step === 'process' || step === 'link' || step === 'testDays'));

/**
 * From where an app stands to the one next thing: the first line that holds. Each is called by the name of its text,
 * and says how it is marked.
 */
const lines = [
  // The build
  ['building', 'working', (at) => at.building],
  ['fixing', 'working', (at) => at.fixing],
  ['backendDeploying', 'working', (at) => at.isServerBehind && at.deploying],
  ['backend', 'due', (at) => at.isServerBehind],
  ['off', 'empty', (at) => at.state === undefined || at.state === 'off'],
  ['failed', 'failed', (at) => at.state === 'fail'],
  ['buildsUnavailable', 'empty', (at) => at.unavailable],
  ['none', 'next', (at) => at.state === 'none'],

  // The App Store
  ['codeAhead', 'due', (at) => at.codeAhead > 0 && isAt(at, 'rejected', 'failed')],
  ['rejectedNew', 'next', (at) => isAt(at, 'rejected') && rejectedWithNewerBuild(at.release)],
  ['rejected', 'failed', (at) => isAt(at, 'rejected')],
  ['relFailed', 'failed', (at) => isAt(at, 'failed')],
  ['relLive', 'passed', (at) => at.live && at.codeAhead === 0],
  ['approved', 'next', (at) => isAt(at, 'approved') && isTested(at)],
  ['draft', 'next', (at) => isAt(at, 'draft') && isTested(at) && lacksWords(at)],
  ['draftReady', 'next', (at) => isAt(at, 'draft') && isTested(at)],
  ['relUpdate', 'next', (at) => at.state === 'done' && updateOf(at) === 'ready'],
  ['relUpdateSent', 'waiting', (at) => at.state === 'done' && updateOf(at) === 'sent' && at.codeAhead === 0],

  // TestFlight, and Google Play up to its closed test
  ['playCreating', 'working', (at) => at.registering && at.os === 'android'],
  ['registering', 'working', (at) => at.registering],
  ['uploading', 'working', (at) => at.uploading && at.os === 'android'],
  ['waitUpload', 'working', (at) => at.uploading && at.step === 'upload'],
  ['codeAhead', 'due', callsForBuild],
  ['refused', 'failed', (at) => at.refused],
  ['tfRejected', 'failed', (at) => stateOf(at.steps, 'link') === 'fail'],
  ['tfFailed', 'failed', (at) => stateOf(at.steps, 'process') === 'fail'],
  ['waitProcess', 'waiting', (at) => at.step === 'process'],
  ['waitLink', 'waiting', (at) => at.step === 'link'],

  // The closed test
  ['applyRunning', 'working', (at) => at.apply?.sent === 'tova'],
  ['applyReview', 'waiting', (at) => at.apply?.sent === 'google'],
  ['applyWait', 'waiting', (at) => at.apply?.sent === 'holder'],
  ['applyAccess', 'due', (at) => at.apply?.self],
  ['applyHolder', 'due', (at) => at.apply],
  ['tooFewTesters', 'due', (at) => at.tooFew],
  ['waitDays', 'waiting', (at) => at.step === 'testDays'],
  ['next', 'next', (at) => at.step],

  // Everybody can get it from Google Play
  ['andUpdateManual', 'due', (at) => at.update?.manual],
  ['andUpdateSent', 'waiting', (at) => at.update?.sent],
  ['andUpdateFailed', 'failed', (at) => at.update?.failed !== undefined],
  ['andUpdate', 'next', (at) => at.update],
  ['andInternalOnly', 'next', (at) => at.updateBlocked !== undefined],
  ['andLive', 'passed', (at) => at.os === 'android'],
  ['iosDone', 'passed', () => true],
] as const satisfies readonly (readonly [string, Mark, (at: Standing) => unknown])[];

export type NextName = (typeof lines)[number][0];

export interface NextThing {
  is: NextName;
  mark: Mark;
  who: Turn;
}

export function nextThing(at: Standing): NextThing {
  const [is, mark] = lines.find(([, , holds]) => holds(at)) ?? (['iosDone', 'passed'] as const);
  return { is, mark, who: turns[mark] };
}

/** The same for the build alone, on its way to its testers or into Google Play. */
export const nextOfBuild = (at: OsFacts): NextThing =>
  nextThing({ ...at, isServerBehind: false, codeAhead: 0, live: false, release: undefined });

type PublishKey = MessageKey<typeof publishMessages>;

const titles: Partial<Record<NextName, PublishKey>> = {
  fixing: 'focus.fixingTitle',
  buildsUnavailable: 'pubb.buildsUnavailable',
  registering: 'focus.h.next',
  uploading: 'pubb.nextUploading',
  tfFailed: 'pubb.stage.again.fail',
  andUpdate: 'focus.h.relUpdate',
};

/** What the texts about an app's standing may name. */
export function textValues(at: OsFacts, t: Translate<PublishKey>): MessageParams {
  const { step, codeAhead: n, apply, update, updateBlocked, tooFew, release } = at;
  const newer = rejectedWithNewerBuild(release);
  const inStore =
    newer?.next ?? release?.update?.version ?? release?.versionString ?? release?.build?.version;
  return {
    ...tooFew,
    n,
    v: update?.version ?? updateBlocked ?? inStore,
    old: newer?.old,
    step: step && t(`pubb.prog.${step}`),
    name: apply?.name,
  };
}

/** What the next thing is called, on the board as in the chat. */
export const titleOf = ({ is }: NextThing, at: OsFacts, t: Translate<PublishKey>): string =>
  t(titles[is] ?? (`focus.h.${is}` as PublishKey), textValues(at, t));
