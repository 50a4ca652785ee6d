/*
 * Works out, without changing anything, what a new name would do to an app in both stores.
 * `planRename` runs `renamed` over each text that may carry the name, keeps those that change, and
 * sets apart the ones that would grow too long. It also tells whether Apple's name can change now
 * and whether something under way blocks the rename. The rename steps call it again for fresh
 * facts, so it has to stay free of side effects.
 */
import type { RenamePlan } from '../../../../shared/bridge/areas/release/rename.ts';
import type { AppStoreState } from '../../../../shared/records/publishing/app-store-release.ts';
import type { StoredApp } from '../../apps.ts';
import { endOf } from '../../builds/progress.ts';
import type { Release } from '../../builds/releases.ts';
import type { Cloud } from '../../cloud.ts';
import { appStoreState, openStages } from '../app-store/app-store-state.ts';
import { appStoreOf } from '../app-store/change-app-store.ts';
import { deliveredToPlay } from '../play/closed-test.ts';
import { playOf } from '../play/tasks.ts';
import { draftOf } from '../play/workflow.ts';
import { holderOf, isTextKey, limits, type Names, renamed } from './store-texts.ts';

/**
 * A name recorded for the App Store wins over the draft's title. Without an `asc_app_id` the app
 * has no name there.
 */
export function appleNameOf(cloud: Cloud, { app }: StoredApp): string | undefined {
  const release = cloud.releases.of(app.id);
  return app.asc_app_id && (appStoreOf(release).name ?? draftOf(app, release).listing.title);
}

export function planRename(cloud: Cloud, stored: StoredApp, names: Names): RenamePlan {
  const { app } = stored;
  const now = cloud.now();
  const release = cloud.releases.of(app.id);
  const draft = draftOf(app, release);
  const state = appStoreState(cloud, stored);
  const changed = Object.keys(limits)
    .filter(isTextKey)
    .map((key) => {
      // The privacy text lies on the release itself, the others in the draft or the extras. A
      // missing text counts as empty.
      const before =
        (key === 'privacy' ? release.privacyText : holderOf(key, draft, state.extras)[key]) ?? '';
      return { key, before, after: renamed(before, names) };
    })
    .filter(({ before, after }) => before !== after);
  // A subtitle that would grow from 28 to 33 characters passes its limit of 30 and is listed here
  // instead of in `changes`. The privacy text has no limit, so it never lands here.
  const tooLong = changed.filter(({ key, after }) => after.length > limits[key]);
  const subscription = release.billing?.product?.title ?? '';
  return {
    apple: {
      name: appleNameOf(cloud, stored),
      state: !app.asc_app_id ? 'none' : openStages.includes(state.stage) ? 'now' : 'next',
    },
    store: draft.listing.title,
    product: app.name,
    play: Boolean(playOf(release).appId) || deliveredToPlay(release, now).length > 0,
    changes: changed.filter((change) => !tooLong.includes(change)),
    graphic: Boolean(draft.listing.featureGraphic),
    androidShots: draft.listing.screenshots.length > 0,
    billing: renamed(subscription, names) !== subscription,
    tooLong: tooLong.map(({ key }) => key),
    blocked: whyBlocked(release, state, now),
    canWithdraw: state.canWithdraw,
  };
}

/**
 * The first reason that fits is the answer, so the order matters: an open creation task would also
 * count as `waiting` and has to be tested before it.
 */
function whyBlocked(release: Release, state: AppStoreState, now: number): RenamePlan['blocked'] {
  const open = Object.values(playOf(release).tasks).filter(({ endedAt }) => endedAt === undefined);
  if ((release.ascSetup && !state.ascAppId) || open.some(({ kind }) => kind === 'creation'))
    return 'creating';
  if (state.withdrawing) return 'withdrawing';
  if (state.stage === 'preparing') return 'preparing';
  if (state.stage === 'submitted' || state.stage === 'in_review') return 'review';
  if (open.length > 0) return 'waiting';
  return release.submissions.some((one) => now < endOf(one)) ? 'uploading' : undefined;
}
