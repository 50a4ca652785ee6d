import { randomInt, randomUUID } from 'node:crypto';
import type { SubmitTrack } from '../../../shared/records/publishing/cloud-app.ts';
import type { StoredApp } from '../apps.ts';
import type { StoredBuild, StoredSubmission } from '../builds/releases.ts';
import type { Cloud } from '../cloud.ts';
import { lockAppleAccount } from './app-store/apple-account.ts';

export const newAscAppId = (): string => String(randomInt(1e9, 1e10));

/** Whether the store has a record of the app, without which it takes no build. */
export const storeKnows = (cloud: Cloud, { app }: StoredApp, build: Pick<StoredBuild, 'platform'>): boolean =>
  cloud.settings.storeAppMissing === null ||
  Boolean(build.platform === 'ios' ? app.asc_app_id : cloud.releases.of(app.id).play?.appId);

/** As the stores do, it takes the same build twice, and fails it the second time. */
export function addSubmission(
  cloud: Cloud,
  stored: StoredApp,
  build: StoredBuild,
  track: SubmitTrack,
  at = cloud.now(),
): StoredSubmission {
  const { app } = stored;
  if (build.platform === 'ios') {
    lockAppleAccount(cloud, stored);
    // A store that knows every app has a record of this one too.
    if (!app.asc_app_id) cloud.apps.change(stored, { asc_app_id: newAscAppId() });
  }
  return cloud.releases.change(app.id, ({ submissions }) => {
    const taken = submissions.filter((one) => one.platform === build.platform && !one.error);
    const again = taken.some((one) => one.buildId === build.id && one.track === track);
    const submission: StoredSubmission = {
      id: randomUUID(),
      at,
      takesMs: cloud.settings.submissionMs,
      buildId: build.id,
      platform: build.platform,
      track,
      versionCode: build.versionCode,
      versionName: build.versionName,
      identifier: build.identifier,
      first: taken.length === 0,
      ...(track === 'testflight' && { testflightFailure: cloud.settings.testflightFailure }),
      error: again
        ? `Version code ${build.versionCode} has already been used`
        : (cloud.settings.submissionFailure ?? undefined),
    };
    submissions.unshift(submission);
    return submission;
  });
}
