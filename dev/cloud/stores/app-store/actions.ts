/*
 * Carries out one requested action on an app's App Store release. `act` reads the state once,
 * checks the action against it, and either changes the newest review, files the privacy answers,
 * starts a review or opens the next version. Nothing here waits: a change stores times and
 * durations, and the state is worked out from the clock when it is next read. An action that
 * doesn't fit is refused before anything is stored.
 */
import { randomUUID } from 'node:crypto';
import type { JsonObject } from '../../../../shared/as-object.ts';
import type { AppStoreState } from '../../../../shared/records/publishing/app-store-release.ts';
import type { StoredApp } from '../../apps.ts';
import type { Cloud } from '../../cloud.ts';
import { Refusal, type Said } from '../../http/router.ts';
import type { StoredReview } from './app-store-record.ts';
import { appStoreState, openStages } from './app-store-state.ts';
import { changeAppStore } from './change-app-store.ts';

/** Does what the person asks of their release, if its stage allows it. */
export function act(cloud: Cloud, stored: StoredApp, { action, hash }: JsonObject): void {
  const state = appStoreState(cloud, stored);
  // Withdrawals and releases take effect a third of a submission later: 3 seconds when
  // `submissionMs` is 9000.
  const soon = cloud.now() + cloud.settings.submissionMs / 3;
  // Touches only the newest review, and does nothing when there is none.
  const changeReview = (fields: Partial<StoredReview>) =>
    changeAppStore(cloud, stored, ({ reviews: [review] }) => review && Object.assign(review, fields));

  // This comes first, so without a usable account and a build even filing privacy answers is
  // refused.
  if (state.unavailable) throw new Refusal(409, texts.unavailable);
  if (action === 'privacyDone') filePrivacy(cloud, stored, state, hash);
  else if (action === 'submit' && openStages.includes(state.stage)) submit(cloud, stored, state);
  else if (action === 'withdraw' && state.canWithdraw) changeReview({ withdrawnAt: soon });
  else if (action === 'release' && state.stage === 'approved') changeReview({ releasedAt: soon });
  else if (action === 'update' && state.update) {
    // From here on the review no longer sets the stage, which falls back to draft. `state` was
    // read before, so `beginVersion` still gets the earlier extras and builds.
    changeReview({ followed: true });
    beginVersion(cloud, stored, state);
  } else throw new Refusal(409, texts.notNow);
}

function filePrivacy(cloud: Cloud, stored: StoredApp, { privacy }: AppStoreState, hash: unknown) {
  // The hash names the answers the person saw; if they changed meanwhile, the filing would cover
  // answers never shown.
  if (hash !== privacy.hash) throw new Refusal(409, texts.privacyChanged);
  changeAppStore(cloud, stored, (record) => Object.assign(record, { privacyHash: privacy.hash }));
}

/** In the hosted account the platform files App Privacy on the way. */
function submit(cloud: Cloud, stored: StoredApp, state: AppStoreState) {
  const { build, blockers, privacyByRunner, privacy } = state;
  // Missing privacy answers don't block where the platform files them itself.
  const missing = blockers.filter((field) => field !== 'appPrivacy' || !privacyByRunner);
  if (!build || missing.length > 0) throw new Refusal(400, texts.missing(missing.join(', ')));
  const {
    submissionMs,
    appReviewMs,
    appReviewOutcome: outcome,
    appReviewError,
    appRejection,
  } = cloud.settings;
  // Durations and outcome are copied into the review, so later changes to the settings leave a
  // running one alone.
  changeAppStore(cloud, stored, (record) => {
    record.privacyHash = privacy.hash;
    delete record.name;
    // Put in front because the readers take `reviews[0]` as the current one.
    record.reviews.unshift({
      id: randomUUID(),
      at: cloud.now(),
      prepareMs: submissionMs,
      reviewMs: appReviewMs,
      build,
      outcome,
      ...(outcome === 'failed' && { error: appReviewError }),
      ...(outcome === 'rejected' && { rejection: appRejection }),
    });
  });
}

function beginVersion(cloud: Cloud, stored: StoredApp, { extras, builds }: AppStoreState) {
  changeAppStore(cloud, stored, (record) => Object.assign(record, { attachments: [] }));
  cloud.releases.change(stored.app.id, (release) => {
    // Pins the newest build, replacing a choice made for the previous version.
    release.extras = { ...extras, releaseBuildId: builds[0]?.ascBuildId };
  });
}

const texts = {
  unavailable: {
    zh: '先用可用的苹果账号把一个包传到 TestFlight',
    en: 'Send a build to TestFlight with a usable Apple account first',
    id: 'Kirim dulu build ke TestFlight dengan akun Apple yang bisa dipakai',
  },
  notNow: {
    zh: '这一版现在的状态不能做这一步，请刷新后再看',
    en: "This can't be done at the version's present stage. Reload and look again",
    id: 'Ini tidak bisa dilakukan pada tahap versi saat ini. Muat ulang lalu periksa lagi',
  },
  privacyChanged: {
    zh: 'App 隐私的答案刚刚变了，请重新填写',
    en: 'The App Privacy answers have just changed. Fill them in again',
    id: 'Jawaban Privasi App baru saja berubah. Isi lagi',
  },
  missing: (fields: string): Said => ({
    zh: `商店资料还缺：${fields}`,
    en: `The store listing still lacks: ${fields}`,
    id: `Info toko masih kurang: ${fields}`,
  }),
};
