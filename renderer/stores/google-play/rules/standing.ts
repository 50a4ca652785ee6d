import type {
  ReleaseDraft,
  ReleaseWorkflow,
} from '../../../../shared/records/publishing/release-workflow.ts';
import { closedTestGateOf, hasCompletedTestRelease } from '../../../release/progress/closed-test.ts';
import { isSubmitting } from '../../../release/progress/submissions.ts';
import { parseEmailList } from '../../listing/draft-texts.ts';
import type { WizardProps, WizardState } from '../state/wizard-state.ts';
import { pickProductionCandidate } from './production-candidates.ts';
import { isUnderWay } from './release-tasks.ts';
import { type PlayStep, releaseStepOrder } from './steps.ts';

/** What the wizard knows once the workflow has been read. */
export type Known = WizardState &
  Pick<
    WizardProps,
    'running' | 'submission' | 'readOnly' | 'accountMissing' | 'busyReason' | 'prodBuilds'
  > & {
    workflow: ReleaseWorkflow;
    draft: ReleaseDraft;
  };

function blockedReasonOf({ readOnly, accountMissing, saving, running, autoFilling, busyReason }: Known) {
  if (readOnly) return undefined;
  if (accountMissing) return 'release.testNeedAccount';
  if (!saving && !running && !autoFilling) return undefined;
  if (busyReason) return busyReason === 'building' ? 'release.busyBuilding' : 'release.busySubmitting';
  return saving || running ? 'release.testBusy' : 'release.busyAutoFill';
}

function flagsOf(known: Known) {
  const { workflow: w, dirty, submission } = known;
  const testReleaseDone = hasCompletedTestRelease(w);
  const emails = parseEmailList(known.testerText);
  const requiredTesters = w.closedTest?.requiredTesters ?? 12;
  return {
    testReleaseDone,
    /** The test is out, but without those who were put on the list since. */
    listWaits: testReleaseDone && !dirty && emails.length > 0 && !w.testersApplied,
    /** The stored draft is one for a closed test. */
    closed: w.draft.testTrack === 'closed',
    setupDone: w.setupApproved || w.testReady || testReleaseDone,
    awaitingProductionAccess:
      !w.reviewApproved &&
      w.requirements?.closedTestRequired === true &&
      w.requirements.productionAccess !== true,
    productionGateMet: w.audit?.productionState === 'eligible' || closedTestGateOf(w),
    canApplySelf: !known.readOnly && (known.draft.credential === 'own' || w.canApprove),
    setupInFlight: !dirty && isUnderWay(w.setup),
    reviewInFlight: !dirty && isUnderWay(w.review),
    isUploading: isSubmitting(submission),
    emails,
    requiredTesters,
    testerShortage: Math.max(0, requiredTesters - emails.length),
    candidate: pickProductionCandidate(known.prodBuilds ?? [], known.prodBuildId),
    isBusy: known.saving || known.running || known.autoFilling,
    /** The key of the words that stand under a step's main button. */
    blockedReason: blockedReasonOf(known),
  } as const;
}

/** How far the release has come: which steps are done, which are locked, and which one is due. */
export function standingOf(known: Known) {
  const { workflow: w, dirty } = known;
  const flags = flagsOf(known);
  const { closed, testReleaseDone, awaitingProductionAccess, productionGateMet } = flags;
  const stepDone: Record<PlayStep, boolean> = {
    listing: flags.setupDone,
    testers: closed && (testReleaseDone || (w.testersApplied && w.testMarketsApplied)),
    test: closed && (w.testReady || testReleaseDone),
    check: closed && w.reviewApproved,
    publish: w.fullyReleased && w.productionMarketsApplied && !dirty,
  };
  const stepLocked: Record<PlayStep, boolean> = {
    listing: false,
    testers: !(stepDone.listing || w.testersApplied || w.fullyReleased),
    test: !(stepDone.testers || w.fullyReleased || w.testReady),
    check: !(stepDone.test || w.fullyReleased) || (awaitingProductionAccess && !productionGateMet),
    publish: !(w.reviewApproved || w.fullyReleased),
  };
  const firstUndone = releaseStepOrder.find((step) => !stepDone[step]);
  // a new account awaits production access from its first day, long before the test can begin
  const testStep = flags.listWaits ? 'testers' : 'test';
  const awaited = awaitingProductionAccess && !stepLocked.test && (productionGateMet ? 'check' : testStep);
  const targetStep: PlayStep | undefined = awaited || firstUndone;
  const nextOpenStep = releaseStepOrder.find((step) => !stepDone[step] && !stepLocked[step]);
  return { ...flags, stepDone, stepLocked, targetStep, nextOpenStep };
}

export type Standing = Known & ReturnType<typeof standingOf>;
