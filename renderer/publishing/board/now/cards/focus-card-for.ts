import { submitBlockers } from '../../../../../shared/release/app-store-stage.ts';
import {
  type NextName,
  type NextThing,
  nextThing,
  textValues,
  titleOf,
} from '../../../../../shared/release/next-thing.ts';
import {
  ascSetupErrors,
  isPricingMissing,
  isVersionMissing,
} from '../../../../release/app-store/app-store-problems.ts';
import type { FocusRowKey } from '../../../../release/board/publish-focus.ts';
import type { PublishKey, PublishTranslate } from '../../../../release/progress/os-texts.ts';
import { remedyFor } from '../../../../ui/errors/release-errors.ts';
import type { FocusInput } from '../focus-input.ts';
import { type Card, type CardWords, cardWords } from './card-words.ts';
import { failedBuildCard } from './failed-build-card.ts';
import type { FocusCardSpec } from './focus-card-spec.ts';

const ofAppStore: readonly NextName[] = [
  'rejected',
  'rejectedNew',
  'relFailed',
  'relLive',
  'approved',
  'draft',
  'draftReady',
  'relUpdate',
  'relUpdateSent',
];

/** The row below the card that shows the same matter in full. */
export function chooseFocus({ is }: NextThing): FocusRowKey {
  if (is === 'backend') return 'backend';
  if (is === 'off') return 'settings';
  return ofAppStore.includes(is) ? 'release' : 'store';
}

/** What each next thing looks like, and what can be done about it. Title and text bear its name, unless others stand here. */
const cards: Record<NextName, (input: FocusInput, words: CardWords) => Card> = {
  building: (input, { t, reviewerInfo }) => ({
    sign: 'working',
    text: (input.hasBackend ? t('pubb.buildingServer') : '') + t(afterBuildKey(input)),
    link: input.reviewPending ? reviewerInfo : undefined,
  }),
  fixing: (_, { t }) => ({ sign: 'working', text: t('pubb.autoFixing') }),
  backend: ({ backend, deploying }, { say, button, link }) => {
    if (deploying)
      return { sign: 'working', title: say('backendDeploying'), text: say('waitTova'), link: link() };
    const text = !backend?.lastAt ? 'backendNever' : backend.envAfter > 0 ? 'backendEnv' : 'backendCode';
    const n = backend?.envAfter || backend?.codeAfter;
    return { sign: 'due', text: say(text, { n }), primary: button('deploy', 'deploy'), link: link() };
  },
  off: () => ({ sign: 'empty', text: '' }),
  buildsUnavailable: (_, { link }) => ({ sign: 'waiting', text: '', link: link() }),
  failed: failedBuildCard,
  none: firstBuildCard,

  rejected: (_, { button }) => ({ sign: 'failed', primary: button('seeWhy') }),
  rejectedNew: (_, { button }) => ({ sign: 'next', primary: button('goResubmit') }),
  relFailed: ({ release }, { say, button, link }) => {
    const missing = submitBlockers(release?.blockers ?? []).length;
    if (missing > 0)
      return { sign: 'failed', text: say('relMissing', { n: missing }), primary: button('fill') };
    const text = say(whyFailed(release?.error));
    return { sign: 'failed', text, primary: button('resubmit', 'resubmit'), link: link('seeWhy') };
  },
  approved: (_, { button }) => ({ sign: 'passed', primary: button('goRelease') }),
  draft: (_, { button }) => ({ sign: 'next', primary: button('fill') }),
  draftReady: (_, { button }) => ({ sign: 'next', primary: button('goSubmit') }),
  relLive: (_, { link }) => ({ sign: 'passed', link: link() }),
  relUpdate: (_, { button, link }) => ({
    sign: 'next',
    primary: button('relUpdateBtn', 'update'),
    link: link(),
  }),
  relUpdateSent: (_, { say, link }) => ({ sign: 'waiting', text: say('andUpdateSentText'), link: link() }),

  playCreating: (_, { link }) => ({ sign: 'working', link: link() }),
  registering: (_, { say, link }) => ({ sign: 'working', text: say('waitTova'), link: link() }),
  uploading: (_, { say, link }) => ({ sign: 'working', text: say('waitTova'), link: link() }),
  waitUpload: (_, { link }) => ({ sign: 'working', link: link() }),
  codeAhead: ({ release, codeAhead: n }, { say, buildNew, link }) => {
    const refused = release?.stage === 'rejected' || release?.stage === 'failed';
    if (!refused) return { sign: 'due', primary: buildNew, link: link() };
    const text = release.stage === 'rejected' ? 'codeAheadRejectedText' : 'codeAheadFailedText';
    return { sign: 'due', text: say(text, { n }), primary: buildNew, link: link('seeWhy', 'release') };
  },
  refused: (_, { button }) => ({ sign: 'failed', primary: button('seeError') }),
  tfRejected: (_, { button }) => ({ sign: 'failed', primary: button('go') }),
  waitProcess: (_, { t, link }) => ({ sign: 'waiting', text: t('pubb.stage.again.process'), link: link() }),
  waitLink: (_, { link }) => ({ sign: 'waiting', link: link() }),

  applyRunning: (_, { link }) => ({ sign: 'working', link: link('progress') }),
  applyReview: (_, { link }) => ({ sign: 'waiting', link: link('progress') }),
  applyWait: ({ apply }, { say, link }) => ({
    sign: 'waiting',
    text: apply?.name ? say('applyWaitNamed', { name: apply.name }) : say('applyWaitText'),
    link: link('editApply'),
  }),
  applyAccess: (_, { button, link }) => ({ sign: 'due', primary: button('goApply'), link: link('progress') }),
  applyHolder: ({ apply }, { say, button, link }) => ({
    sign: 'due',
    text: apply?.name ? say('applyHolderNamed', { name: apply.name }) : say('applyHolderText'),
    primary: button('goApply'),
    link: link('progress'),
  }),
  tooFewTesters: (_, { button }) => ({ sign: 'due', primary: button('go') }),
  waitDays: (_, { link }) => ({ sign: 'waiting', link: link('progress') }),
  next: ({ failed, step }, { t, button }) => ({
    sign: failed ? 'failed' : 'next',
    text: t(step === 'listing' ? 'pubb.and.listingHint' : 'focus.h.nextText'),
    primary: button('go'),
  }),

  andUpdateManual: (_, { button }) => ({ sign: 'due', primary: button('go') }),
  andUpdateSent: (_, { link }) => ({ sign: 'waiting', link: link() }),
  andUpdateFailed: ({ update }, { t, say, button, link }) => {
    const remedy = remedyFor(update?.failed ?? '');
    if (!remedy) return { sign: 'failed', text: say('refusedText'), primary: button('seeError') };
    return remedy === 'rebuild'
      ? {
          sign: 'failed',
          text: say('numberUsedText'),
          primary: button('rebuild', 'build'),
          link: link('seeError'),
        }
      : { sign: 'failed', primary: { label: t('pubb.resubmit'), act: 'publish' }, link: link('seeError') };
  },
  andUpdate: (_, { button, link }) => ({
    sign: 'next',
    primary: button('relUpdateBtn', 'publish'),
    link: link(),
  }),
  andInternalOnly: (_, { button, link }) => ({
    sign: 'next',
    primary: button('rebuild', 'build'),
    link: link(),
  }),
  andLive: ({ playAccount: account }, { say, link }) => ({
    sign: 'passed',
    text: account ? say('andLiveAccountText', { account }) : say('andLiveText'),
    link: link(),
  }),
  iosDone: ({ tfLink }, { button, link }) => ({
    sign: 'passed',
    primary: tfLink ? button('copy', 'copy') : undefined,
    link: link(),
  }),
};

/** The card of the one next thing; none for a system that the product can't be built for. */
export function focusCardFor(input: FocusInput, t: PublishTranslate): FocusCardSpec | undefined {
  const next = nextThing(input);
  if (next.is === 'off' && input.state !== 'off') return undefined;
  const card = cards[next.is](input, cardWords(t, chooseFocus(next)));
  const text = () => t(`focus.h.${next.is}Text` as PublishKey, textValues(input, t));
  return { ...card, title: card.title ?? titleOf(next, input, t), text: card.text ?? text() };
}

/** That a build goes on by itself is only promised when it is known that nothing is missing. */
function afterBuildKey({ os, reviewPending, release, cloudUpload }: FocusInput): PublishKey {
  if (reviewPending) return 'pubb.buildingHintIosReview';
  const isKnownAtApple = Boolean(release?.ascAppId || release?.sharedAccount);
  if (os === 'android' || reviewPending === undefined || !isKnownAtApple) return 'pubb.buildingHintAndroid';
  return cloudUpload ? 'pubb.buildingHintIosCloud' : 'pubb.buildingHintIos';
}

function firstBuildCard(
  { os, needAccount, reviewPending }: FocusInput,
  { say, button, reviewerInfo }: CardWords,
): Card {
  const settings = { open: 'settings' } as const;
  if (needAccount === 'pending')
    return {
      sign: 'waiting',
      title: say('applePending'),
      text: say('applePendingText'),
      link: { label: say('details'), ...settings },
    };
  if (needAccount === 'none')
    return {
      sign: 'next',
      title: say('needApple'),
      text: say('needAppleText'),
      primary: button('setupApple', settings),
    };
  const text = os === 'android' ? 'noneTextAndroid' : reviewPending === false ? 'noneText' : 'noneTextReview';
  return {
    sign: 'next',
    text: say(text),
    primary: button('build', 'build'),
    link: reviewPending ? reviewerInfo : undefined,
  };
}

function whyFailed(error: string | undefined) {
  if (ascSetupErrors(error).length > 0) return 'relAscSetup';
  if (isPricingMissing(error)) return 'relPriceAuto';
  return isVersionMissing(error) ? 'relNoVersion' : 'relFailedText';
}
