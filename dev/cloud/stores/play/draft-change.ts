/*
 * Works out what a changed draft undoes in the Play record, and how the last push of the listing
 * stands. `takeBack` compares the draft before and after, while `startPush` replaces the stored
 * push and clears the stale mark. `listingPushAt` derives the state from the time it is given, so
 * nothing has to be written when a push ends.
 */
import { isDeepStrictEqual as same } from 'node:util';
import type {
  ListingPushState,
  ReleaseDraft,
} from '../../../../shared/records/publishing/release-workflow.ts';
import { endOf, timeText } from '../../builds/progress.ts';
import type { PlayRecord } from './play-record.ts';

const forTesters = ({ testers, markets, testTrack, credential }: ReleaseDraft) => [
  testers,
  markets.test,
  testTrack,
  credential,
];
/**
 * Features and the release notes are blanked on both sides, so a change to them alone keeps the
 * review. All the rest counts, the testers too.
 */
const forReview = (draft: ReleaseDraft) => ({
  ...draft,
  features: null,
  listing: { ...draft.listing, whatsNew: null },
});

/** What was done for the old draft doesn't hold for a changed one. */
export function takeBack(play: PlayRecord, before: ReleaseDraft, after: ReleaseDraft): void {
  // `testStartedAt` stays, so the test doesn't start over when a new testers task ends.
  if (!same(forTesters(before), forTesters(after))) delete play.tasks.testers;
  if (!same(forReview(before), forReview(after))) delete play.tasks.review;
  if (!same(before.markets.production, after.markets.production)) play.productionMarketsApplied = false;
  if (!same(before.listing, after.listing)) play.listingStale = true;
}

export function startPush(play: PlayRecord, push: { at: number; takesMs: number; error?: string }): void {
  // The right side is worked out while `play.push` is still the old push, which is how its end
  // gets into `before`.
  play.push = { ...push, before: lastPushEnd(play, push.at) };
  play.listingStale = false;
}

/**
 * While a push runs, the last end is that of the one before. With a push that ends at 150 and a
 * `before` of 40, asking at 120 gives 40 and asking at 150 gives 150.
 */
const lastPushEnd = ({ push }: PlayRecord, now: number) =>
  push && (now < endOf(push) ? push.before : endOf(push));

export function listingPushAt(play: PlayRecord, now: number): ListingPushState {
  const { push, listingStale = false } = play;
  const pending = push !== undefined && now < endOf(push);
  const end = lastPushEnd(play, now);
  // How a push will fail is known from its start, but it is told only once the push is over.
  const error = pending ? undefined : push?.error;
  return {
    pending,
    at: end === undefined ? undefined : timeText(end),
    ok: end !== undefined && !pending && !error,
    stale: listingStale || Boolean(error),
    error,
  };
}
