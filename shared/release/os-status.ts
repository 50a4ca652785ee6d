import type { StorePlatform } from '../records/product-code.ts';
import type { BoardReport } from '../records/publishing/publish-board.ts';
import { nextThing, type Turn } from './next-thing.ts';
import { type OsFacts, osFacts, type Work } from './os-facts.ts';
import type { PublishExtras } from './publish-extras.ts';

/** With whose turn it is on the way to testers or into Google Play; what the App Store needs has its own panel. */
export interface OsPublishStatus extends OsFacts {
  who: Turn;
}

export function osPublishStatus(
  board: BoardReport,
  extras: PublishExtras,
  os: StorePlatform,
  work: Work = {},
  now = Date.now(),
): OsPublishStatus {
  const facts = osFacts(board, extras, os, work, now);
  return { ...facts, who: nextThing({ ...facts, release: undefined }).who };
}

/** Both systems at once, for all who draw or judge how a product stands. */
export const osStatuses = (
  board: BoardReport,
  extras: PublishExtras,
  work?: Work,
): Record<StorePlatform, OsPublishStatus> => ({
  ios: osPublishStatus(board, extras, 'ios', work),
  android: osPublishStatus(board, extras, 'android', work),
});
