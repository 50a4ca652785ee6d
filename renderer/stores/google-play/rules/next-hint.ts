import { isBeingDone } from '../../../../shared/release/task-status.ts';
import { leastScreenshots } from '../../listing/screenshots/capture-shots.ts';
import { isUnderWay } from './release-tasks.ts';
import type { Standing } from './standing.ts';

const otherStepBlockers: readonly string[] = [
  'testers',
  'testersSync',
  'testRelease',
  'holderReview',
  'googleStatus',
  'testMarketsSetting',
  'productionMarketsSetting',
  'testMarkets',
  'productionMarkets',
];

/** The cloud names more among its blockers than the listing can mend. */
export const listingBlockers = (blockers: readonly string[]): string[] =>
  blockers.filter((field) => !otherStepBlockers.includes(field));

function listingHint({ workflow, draft: { listing }, dirty, testReleaseDone }: Standing) {
  const blockers = listingBlockers(workflow.blockers);
  const lacksPictures = listing.screenshots.length < leastScreenshots || !listing.featureGraphic;
  const approved = workflow.setupApproved || workflow.testReady;
  if (testReleaseDone && !dirty) return 'stepDone';
  if (lacksPictures && blockers.every((field) => field === 'screenshots' || field === 'featureGraphic'))
    return 'addShots';
  if (blockers.length) return 'fillListing';
  if (dirty) return approved ? 'saveListing' : 'requestSetup';
  if (approved) return workflow.testersApplied ? 'goTest' : 'goTesters';
  const status = workflow.setup?.status;
  if (status === 'pending') return workflow.canApprove ? 'selfSetup' : 'waitSetup';
  if (status === 'confirmed') return 'setupQueued';
  if (status === 'running') return 'setupRunning';
  if (status !== 'failed') return 'requestSetup';
  return workflow.setupChecklist?.missing.length ? 'setupChecklistMissing' : 'setupFailed';
}

function testersHint({ workflow, draft, dirty, emails, ...standing }: Standing) {
  const ready = standing.setupDone || workflow.testersApplied;
  const status = dirty ? undefined : workflow.testers?.status;
  if (!emails.length) return ready ? 'addEmails' : 'setupFirst';
  if (standing.testReleaseDone && !dirty && !standing.listWaits) return 'stepDoneTest';
  if (!draft.markets.test.length) return 'pickMarkets';
  if (!dirty && workflow.testersApplied) return 'goListing';
  if (status === 'pending') return workflow.canApprove ? 'selfTesters' : 'waitHolder';
  if (isBeingDone(status)) return 'syncing';
  if (!ready) return 'setupFirst';
  return status === 'failed' ? 'retrySync' : 'syncTesters';
}

function testHint(standing: Standing) {
  const { workflow, dirty } = standing;
  if (standing.testReleaseDone && !dirty && standing.emails.length && !standing.listWaits)
    return 'stepDoneTest';
  if (workflow.testReady && workflow.joinUrl) {
    if (standing.testerShortage) return 'addMoreTesters';
    if (!standing.awaitingProductionAccess) return 'inviteTesters';
    return standing.canApplySelf ? 'closedTestWait' : 'closedTestWaitShared';
  }
  if (standing.closedTestPipe?.runs && standing.submission?.review?.status !== 'manual') return 'pipeRunning';
  if (workflow.testersApplied && workflow.testMarketsApplied && !dirty)
    return standing.busyReason === 'building' ? 'building' : 'publishTest';
  if (isUnderWay(workflow.testers)) return 'waitSync';
  return workflow.testers?.status === 'failed' ? 'syncFailedGoBack' : 'finishSetup';
}

function checkHint({ workflow, dirty, prodAccessTaskStatus: access, ...standing }: Standing) {
  if (!dirty && workflow.reviewApproved) return 'goPublish';
  if (standing.awaitingProductionAccess) {
    if (access === 'pending') return 'applyWaitHolder';
    if (isBeingDone(access)) return 'applySubmitting';
    if (access === 'verified') return 'applyInReview';
    return standing.productionGateMet ? 'applyNow' : 'waitAccess';
  }
  const status = dirty ? undefined : workflow.review?.status;
  if (status === 'pending') return workflow.canApprove ? 'selfReview' : 'waitReview';
  if (status === 'failed') return 'retryReview';
  return isBeingDone(status) ? 'reviewQueued' : 'requestReview';
}

function publishHint({ workflow, dirty, busyReason, candidate }: Standing) {
  if (workflow.fullyReleased) return 'done';
  if (!workflow.productionReady || dirty) return 'blocked';
  if (busyReason === 'building') return 'building';
  if (!candidate) return 'needTested';
  return candidate.submitted ? 'prodSubmitted' : 'submitProd';
}

const stepHints = {
  listing: listingHint,
  testers: testersHint,
  test: testHint,
  check: checkHint,
  publish: publishHint,
};

function nextHint(standing: Standing) {
  const { step, isUploading, submission, playCreationStatus: creation } = standing;
  if (step === 'test' && standing.closedTestPipe?.failed) return 'pipeFailed';
  if (isUploading) return step === 'test' ? 'pipeRunning' : 'uploading';
  if (submission?.status === 'failed' && (step === 'test' || step === 'publish')) return 'uploadFailed';
  if (standing.workflow.playAppMissing) return isBeingDone(creation) ? 'playCreating' : 'createPlayApp';
  return stepHints[step](standing);
}

/** The one thing to do next on the step that is shown. */
export function nextHintKey(standing: Standing) {
  const hint = nextHint(standing);
  return hint === 'building' ? 'release.busyBuilding' : (`release.next.${hint}` as const);
}
