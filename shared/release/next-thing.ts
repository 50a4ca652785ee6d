import type { publishMessages } from '../messages/publish/publish-messages.ts';
import type { MessageKey, MessageParams, Translate } from '../messages/translate.ts';
import type { AppStoreState } from '../records/publishing/app-store-release.ts';
import { rejectedWithNewerBuild, submitBlockers, updateInAppStore } from './app-store-stage.ts';
import type { OsFacts } from './os-facts.ts';
import { stateOf } from './steps.ts';
import { isPlaySetupStep } from './store-steps.ts';

/** Whose turn it is: the person's, Tova's, the store's, or nobody's. */
export type Turn = 'you' | 'tova' | 'store' | undefined;

/** How one system of an app stands, with the server that belongs to it. */
export type Standing = OsFacts & { isServerBehind?: boolean };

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
 * and says whose turn it is.
 */
const lines = [
  // The build
  ['building', 'tova', (at) => at.building],
  ['fixing', 'tova', (at) => at.fixing],
  ['backend', 'you', (at) => at.isServerBehind],
  ['off', undefined, (at) => at.state === undefined || at.state === 'off'],
  ['buildsUnavailable', undefined, (at) => at.unavailable],
  ['failed', 'you', (at) => at.state === 'fail'],
  ['none', 'you', (at) => at.state === 'none'],

  // The App Store
  ['codeAhead', 'you', (at) => at.codeAhead > 0 && isAt(at, 'rejected', 'failed')],
  ['rejectedNew', 'you', (at) => isAt(at, 'rejected') && rejectedWithNewerBuild(at.release)],
  ['rejected', 'you', (at) => isAt(at, 'rejected')],
  ['relFailed', 'you', (at) => isAt(at, 'failed')],
  ['relLive', undefined, (at) => at.live && at.codeAhead === 0],
  ['approved', 'you', (at) => isAt(at, 'approved') && isTested(at)],
  ['draft', 'you', (at) => isAt(at, 'draft') && isTested(at) && lacksWords(at)],
  ['draftReady', 'you', (at) => isAt(at, 'draft') && isTested(at)],
  ['relUpdate', 'you', (at) => at.state === 'done' && updateOf(at) === 'ready'],
  ['relUpdateSent', 'store', (at) => at.state === 'done' && updateOf(at) === 'sent' && at.codeAhead === 0],

  // TestFlight, and Google Play up to its closed test
  ['playCreating', 'tova', (at) => at.registering && at.os === 'android'],
  ['registering', 'tova', (at) => at.registering],
  ['uploading', 'tova', (at) => at.uploading && at.os === 'android'],
  ['waitUpload', 'tova', (at) => at.uploading && at.step === 'upload'],
  ['codeAhead', 'you', callsForBuild],
  ['refused', 'you', (at) => at.refused],
  ['tfRejected', 'you', (at) => stateOf(at.steps, 'link') === 'fail'],
  ['waitProcess', 'store', (at) => at.step === 'process' && !at.failed],
  ['waitLink', 'store', (at) => at.step === 'link'],

  // The closed test
  ['applyRunning', 'tova', (at) => at.apply?.sent === 'tova'],
  ['applyReview', 'store', (at) => at.apply?.sent === 'google'],
  ['applyWait', 'store', (at) => at.apply?.sent === 'holder'],
  ['applyAccess', 'you', (at) => at.apply?.self],
  ['applyHolder', 'you', (at) => at.apply],
  ['tooFewTesters', 'you', (at) => at.tooFew],
  ['waitDays', 'store', (at) => at.step === 'testDays'],
  ['next', 'you', (at) => at.step],

  // Everybody can get it from Google Play
  ['andUpdateManual', 'you', (at) => at.update?.manual],
  ['andUpdateSent', 'store', (at) => at.update?.sent],
  ['andUpdateFailed', 'you', (at) => at.update?.failed !== undefined],
  ['andUpdate', 'you', (at) => at.update],
  ['andInternalOnly', 'you', (at) => at.updateBlocked !== undefined],
  ['andLive', undefined, (at) => at.os === 'android'],
  ['iosDone', undefined, () => true],
] as const satisfies readonly (readonly [string, Turn, (at: Standing) => unknown])[];

export type NextName = (typeof lines)[number][0];

export interface NextThing {
  is: NextName;
  who: Turn;
}

export function nextThing(at: Standing): NextThing {
  const [is, who] = lines.find(([, , holds]) => holds(at)) ?? (['iosDone', undefined] as const);
  return { is, who };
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
export function titleOf({ is }: NextThing, at: OsFacts, t: Translate<PublishKey>): string {
  const failedStep = is === 'next' && at.failed && 'pubb.stage.again.fail';
  return t(failedStep || (titles[is] ?? (`focus.h.${is}` as PublishKey)), textValues(at, t));
}
