import type { CloudAppDetail } from '../../../../shared/records/publishing/cloud-app.ts';
import { type WebsiteStanding, websiteStanding } from '../../../../shared/release/website-standing.ts';
import type { CloudAppState } from '../../../release/cloud-app/use-cloud-app.ts';
import type { HullProps } from '../../../ui/boat/hull.tsx';
import { hullShares } from '../../../ui/boat/hull-shares.ts';
import { isRunning } from '../publish-progress.ts';
import type { WebPublish } from '../use-web-publish.ts';

/** `unread`: the cloud couldn't say how it stands. */
export type Moment = WebsiteStanding | 'loading' | 'unread' | 'working' | 'failed' | 'cancelled';

export const isOnline = (detail: CloudAppDetail | null | undefined): boolean =>
  detail?.app.status === 'published';

export const standingOf = (detail: CloudAppDetail | null | undefined, isElsewhere = false) =>
  websiteStanding({ isOnline: isOnline(detail), isChanged: detail?.local?.changed, isElsewhere });

/** Where a website stands on its way to its visitors. */
export function momentOf(
  { detail, isUnread }: Pick<CloudAppState, 'detail' | 'isUnread'>,
  { progress, arriving }: Pick<WebPublish, 'progress' | 'arriving'>,
  standing = standingOf(detail),
): Moment {
  if (isRunning(progress) || arriving) return 'working';
  if (progress?.phase === 'failed') return 'failed';
  if (progress?.phase === 'canceled') return 'cancelled';
  if (detail === undefined) return 'loading';
  if (isUnread) return 'unread';
  return standing;
}

/** What is online stays afloat while it is renewed: only its sail is set anew. */
export function boatAt(moment: Moment, share: number, online: boolean): HullProps {
  const whole = { frames: 1, planks: 1, paint: 1, sail: 1, afloat: true };
  if (moment === 'loading' || moment === 'unread' || moment === 'draft' || moment === 'elsewhere') return {};
  if (moment === 'live') return whole;
  if (moment === 'changed') return { ...whole, sail: 0.5 };
  // Nothing has gone wrong, so no mark stays of how far it came.
  if (moment === 'cancelled') return online ? { ...whole, sail: 0.5 } : {};
  return online ? { ...whole, sail: Math.max(0.5, share) } : hullShares(100 * share);
}
