import type { CloudSubmission } from '../../../../shared/records/publishing/cloud-app.ts';
import type { ReleaseWorkflow } from '../../../../shared/records/publishing/release-workflow.ts';
import type { StoreStep } from '../../../../shared/release/steps.ts';

export const pipelineStepKeys = [
  'release.pipe.s1',
  'release.pipe.s2',
  'release.pipe.s3',
  'release.pipe.s4',
  'release.pipe.s5',
] as const;

export const uploadIdx = 1;

type StageState = StoreStep['state'];
type StageNote = `release.pipe.${'s2Draft' | 's3Auto' | 's3Manual' | 's3Running' | 's3Queued' | 's4Now'}`;

/** A test's way into Google Play; its lists follow `pipelineStepKeys`. */
export interface ClosedTestPipe {
  states: StageState[];
  notes: (StageNote | undefined)[];
  /** The stage that is under way, or -1. */
  activeIdx: number;
  /** A build is on its way, so the button that starts the test is gone. */
  runs: boolean;
  failIdx: number;
  failed: boolean;
  failText?: string;
}

type Review = CloudSubmission['review'];

function uploadState(submission: CloudSubmission | undefined): StageState {
  if (!submission) return 'todo';
  if (submission.review || submission.status === 'done') return 'done';
  if (submission.status === 'canceled') return 'todo';
  return submission.status === 'failed' ? 'fail' : 'now';
}

function sendingState(review: Review): StageState {
  if (!review || review.status === 'done') return 'done';
  return review.status === 'failed' ? 'fail' : 'now';
}

function sendingNote(review: Review, state: StageState | undefined): StageNote | undefined {
  if (!review) return state === 'done' ? 'release.pipe.s3Auto' : undefined;
  if (state !== 'now') return undefined;
  if (review.status === 'manual') return 'release.pipe.s3Manual';
  return review.status === 'running' ? 'release.pipe.s3Running' : 'release.pipe.s3Queued';
}

function stageStates(workflow: ReleaseWorkflow, sent: CloudSubmission | undefined): StageState[] {
  if (workflow.testReady) return ['done', 'done', 'done', 'done', workflow.joinUrl ? 'done' : 'now'];
  const unlisted = workflow.testers?.status === 'failed' ? 'fail' : 'now';
  const list = workflow.testersApplied && workflow.testMarketsApplied ? 'done' : unlisted;
  const upload = list === 'done' ? uploadState(sent) : 'todo';
  const sending = upload === 'done' ? sendingState(sent?.review) : 'todo';
  return [list, upload, sending, sending === 'done' ? 'now' : 'todo', 'todo'];
}

interface ClosedTestFacts {
  workflow: ReleaseWorkflow;
  submission?: CloudSubmission;
  isClosedTest: boolean;
  testReleaseDone: boolean;
}

/** Part of the wizard's standing, where every screen reads it. */
export function buildClosedTestPipe({
  workflow,
  submission,
  isClosedTest,
  testReleaseDone,
}: ClosedTestFacts): ClosedTestPipe | undefined {
  const wentOutEarlier =
    !workflow.testReady && testReleaseDone && (!submission || submission.status === 'done');
  if (!isClosedTest || wentOutEarlier) return undefined;
  const sent = submission?.track === 'closed' ? submission : undefined;
  const states = stageStates(workflow, sent);
  const failIdx = states.indexOf('fail');
  const failed = failIdx >= 0;
  const notes: ClosedTestPipe['notes'] = [
    undefined,
    sent?.release_status === 'draft' && states[1] !== 'todo' ? 'release.pipe.s2Draft' : undefined,
    workflow.testReady ? undefined : sendingNote(sent?.review, states[2]),
    states[3] === 'now' ? 'release.pipe.s4Now' : undefined,
  ];
  const error = failIdx === 0 ? workflow.testers?.error : sent?.error || sent?.review?.error;
  const activeIdx = failed || workflow.testReady ? -1 : states.indexOf('now');
  return {
    states,
    notes,
    activeIdx,
    runs: activeIdx >= uploadIdx,
    failIdx,
    failed,
    failText: failed ? error : undefined,
  };
}
