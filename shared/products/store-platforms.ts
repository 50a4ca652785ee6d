import type { StorePlatform } from '../records/product-code.ts';
import type { SubmitTrack } from '../records/publishing/cloud-app.ts';

export const storePlatforms: readonly StorePlatform[] = ['ios', 'android'];

/** TestFlight is for the iPhone, all other tracks are Google Play's. */
export const platformOfTrack = (track: SubmitTrack): StorePlatform =>
  track === 'testflight' ? 'ios' : 'android';
