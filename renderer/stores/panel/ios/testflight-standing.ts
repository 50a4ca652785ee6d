import type { AppleAccountLock } from '../../../../shared/records/publishing/cloud-app.ts';
import type { StoreCredential } from '../../../../shared/records/publishing/store-account.ts';
import { isBuildRunning, storePackages } from '../../../../shared/release/builds.ts';
import { ascMissingState, isSubmitting, testflightStage } from '../../../../shared/release/submissions.ts';
import { storeAccountChoice } from '../../../release/progress/store-account.ts';
import type { PanelState } from '../state/panel-state.ts';

/** How far the iPhone app is on its way to TestFlight. */
export function testflightStanding(state: Pick<PanelState, 'builds' | 'submissions' | 'blocked' | 'auto'>) {
  const packages = storePackages(state.builds, 'ios');
  const submission = state.submissions.find(({ platform }) => platform === 'ios');
  const stage = testflightStage(submission);
  const block = state.blocked.ios?.code === 'asc_app_missing' ? state.blocked.ios : undefined;
  return {
    latest: packages[0],
    ready: packages.find(({ status }) => status === 'ready'),
    building: isBuildRunning(packages[0]),
    submission,
    stage,
    uploading: isSubmitting(submission),
    processing: stage === 'processing' || stage === 'review',
    block,
    setUp: ascMissingState(block),
    auto: state.auto.ios,
  };
}

export type TestflightStanding = ReturnType<typeof testflightStanding>;

/** The holder of the hosted account that the app goes out with; nothing for the person's own. */
export function iosAccountOwner(
  own: StoreCredential | undefined,
  hosted: StoreCredential | undefined,
  lock: AppleAccountLock | undefined,
): string | undefined {
  if (storeAccountChoice(own, hosted, lock) === 'own') return undefined;
  return (lock?.locked ? lock.ownerLabel : hosted?.owner) ?? '';
}
