import type { CloudSubmission } from '../../../../shared/records/publishing/cloud-app.ts';
import type { BoardReport } from '../../../../shared/records/publishing/publish-board.ts';
import type { StoreBlock } from '../../../../shared/records/publishing/submission.ts';
import type { NextName } from '../../../../shared/release/next-thing.ts';
import type { OsPublishStatus } from '../../../../shared/release/os-status.ts';
import type { PublishExtras } from '../../../../shared/release/publish-extras.ts';
import { storeRowOf } from '../../../../shared/release/store-rows.ts';
import { ascMissingState } from '../../../../shared/release/submissions.ts';
import type { ReviewLoginGate } from '../../../release/draft/review-login-gate.ts';
import { remedyFor } from '../../../ui/errors/release-errors.ts';
import { fixRefusal } from '../../builds/build-failure.ts';
import { isRepeatedAccountFailure } from '../../builds/escalation.ts';
import type { Card, CardWords } from '../now/cards/card-words.ts';
import type { FocusButton } from '../now/cards/focus-card-spec.ts';

export interface StoreFacts {
  board: BoardReport;
  extras: PublishExtras;
  status: OsPublishStatus;
  /** What is still to be said to Apple's reviewer. */
  gate: ReviewLoginGate;
  checking?: boolean;
  /** How the newest build was handed in last. */
  last?: CloudSubmission;
  now: number;
}

/** The next thing as the store's row tells it: with what the store has said, and what helps there. */
export const storeCards: Partial<Record<NextName, (facts: StoreFacts, words: CardWords) => Card>> = {
  buildsUnavailable: (_, { link }) => ({
    sign: 'waiting',
    text: '',
    buttons: [link('pubb.retryLoad', 'reload')],
  }),
  building: (_, { t }) => ({ title: t('pubb.nextBuilding') }),
  failed: failedCard,
  none: checkupCard,

  registering: (_, { t }) => ({ title: t('pubb.nextAscWorking') }),
  waitUpload: uploadCard,
  refused: ({ last }, words) => ({
    title: words.t('pubb.nextSubmitFailed', { error: '' }),
    ...refusal(last?.error, words, [words.button('pubb.resubmit', 'submit')]),
  }),
  waitProcess: ({ last }, { t }) => {
    const storeError = last?.testflight?.error;
    return {
      title: t('pubb.nextTfProcessing'),
      text: storeError && t('pubb.nextTfStuck', { error: '' }),
      storeError,
    };
  },
  tfFailed: ({ last }, words) => ({
    title: words.t('pubb.nextTfFailed', { error: '' }),
    ...refusal(last?.testflight?.error, words, [words.button('pubb.resubmit', 'submit')]),
  }),
  // newer code has its own note with a button to build
  tfRejected: ({ status }, { t, button }) => ({
    title: t('pubb.nextTfRejected'),
    buttons: status.codeAhead > 0 ? [] : [button('pubb.buildNew', 'build')],
  }),
  waitLink: ({ extras: { testers = 0, invited } }, words) => {
    const n = testers - invited;
    if (testers === 0) return addTesters(words);
    return { title: words.t(n > 0 ? 'pubb.nextTfReviewN' : 'pubb.nextTfReview', { n }) };
  },
  next: ({ status, gate, extras }, words) => {
    if (status.step === 'testers') return addTesters(words);
    return gate === 'ok' ? submitCard(extras.blocked, words) : { title: words.t(reviewGateKeys[gate]) };
  },
  iosDone: ({ extras, last }, words) =>
    extras.testers
      ? { title: words.t('pubb.nextTfReady'), installLink: last?.testflight?.public_link }
      : addTesters(words),

  andUpdate: (_, { button }) => ({ buttons: [button('focus.h.relUpdateBtn', 'publish')] }),
  andUpdateFailed: ({ status: { update } }, words) => {
    const again = [words.button('pubb.resubmit', 'publish'), words.button('pubb.rebuild', 'build')];
    return { text: '', ...refusal(update?.failed, words, again) };
  },
  andInternalOnly: (_, { button }) => ({ buttons: [button('pubb.rebuild', 'build')] }),
};

const reviewGateKeys = {
  missingAccount: 'pubb.loginMissing',
  unconfirmed: 'pubb.loginUnconfirmed',
  mismatch: 'pubb.loginMismatch',
  confirm: 'pubb.loginConfirm',
} as const;

const addTesters = ({ t }: CardWords): Card => ({
  sign: 'next',
  title: t('pubb.nextTesters'),
  text: t('pubb.nextTestersHint'),
});

/** What a store answered to a package, and what helps: the same once more, or only a new one. */
function refusal(storeError = '', { button }: CardWords, again: readonly FocusButton[]): Card {
  const rebuild = button('pubb.rebuild', 'build');
  return { storeError, buttons: remedyFor(storeError) === 'resend' ? again : [rebuild] };
}

const slowMinutes = 15;

function uploadCard({ last, now }: StoreFacts, { t }: CardWords): Card {
  if (!last) return { title: t('pubb.nextAutoUploading') };
  const phases = { queued: 'pubb.subQueued', processing: 'pubb.subProcessing' } as const;
  const phase = last.status === 'queued' || last.status === 'processing' ? phases[last.status] : undefined;
  const n = Math.floor((now - Date.parse(last.created_at)) / 60_000);
  const age = n >= 1 ? t('pubb.subMins', { n }) : t('pubb.subJust');
  const parts = [t(phase ?? 'pubb.subSubmitted'), age, n >= slowMinutes && t('pubb.subSlow')];
  return { title: t('pubb.nextUploadingIos'), text: parts.filter(Boolean).join(' · ') };
}

/** Unless Apple doesn't know the app yet. */
function submitCard(block: StoreBlock | undefined, { t, button }: CardWords): Card {
  if (block?.code === 'asc_app_missing' && block.asc)
    return { title: t('pubb.nextAscSelf'), buttons: [button('pubb.ascSelf', 'register')] };
  return ascMissingState(block)?.retry
    ? { sign: 'failed', title: t('pubb.nextAscFailed'), buttons: [button('pubb.resubmit', 'submit')] }
    : { title: t('pubb.nextSubmitIos'), buttons: [button('pubb.submitIos', 'submit')] };
}

function failedCard({ board, status: { os }, now }: StoreFacts, { t, button, link }: CardWords): Card {
  const build = storeRowOf(board, os)?.build;
  const why = build && fixRefusal(build);
  if (why === 'agreement' || isRepeatedAccountFailure(board, os, now))
    return { sign: 'waiting', title: t('pubb.nextEscalated'), buttons: [link('pubb.rebuild', 'build')] };
  return {
    sign: 'next',
    title: t(why === 'notCode' ? 'pubb.nextFailedRebuild' : 'pubb.nextFailed'),
    buttons: [button('pubb.rebuild', 'build')],
  };
}

/** These are put right later, in the store's own forms. */
const ignoredCheckIds = ['ios.payments', 'ios.placeholder', 'ios.tablet', 'android.accountDeletionUrl'];

function checkupCard({ board: { check }, status: { os }, checking }: StoreFacts, words: CardWords): Card {
  const { t, button, link } = words;
  if (!check && checking) return { sign: 'working', title: t('pubb.checking') };
  if (!check) return { title: t('pubb.nextCheck'), buttons: [button('pubb.runCheck', 'check')] };
  const n = check.items
    .filter(({ id, status }) => status === 'fail' && !ignoredCheckIds.includes(id))
    .filter(({ id, target }) => target === os || target === 'web' || id.startsWith('common.')).length;
  if (n === 0) return { title: t('pubb.nextReady'), buttons: [button('pubb.buildNow', 'build')] };
  const buttons = [link('pubb.checkTitle', 'checkup'), link('pubb.buildAnyway', 'build')];
  return { title: t('pubb.nextFix', { n }), buttons };
}
