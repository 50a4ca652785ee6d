import type { CloudSubmission } from '../../../../shared/records/publishing/cloud-app.ts';
import { isUnderWay } from './release-tasks.ts';
import type { Standing } from './standing.ts';

export const pipelineStepKeys = [
  'release.pipe.s1',
  'release.pipe.s2',
  'release.pipe.s3',
  'release.pipe.s4',
  'release.pipe.s5',
] as const;

export type StageState = 'done' | 'now' | 'todo' | 'fail';
type StageNote = `release.pipe.${'s2Draft' | 's3Auto' | 's3Manual' | 's3Running' | 's3Queued' | 's4Now'}`;

/** A test's way into Google Play; its lists follow `pipelineStepKeys`. */
export interface ClosedTestPipe {
  states: StageState[];
  notes: (StageNote | undefined)[];
  /** The stage that is under way, or -1. */
  idx: number;
  failIdx: number;
  failed: boolean;
  failText?: string;
}

type Review = CloudSubmission['review'];

function uploadState(sub: CloudSubmission | undefined): StageState {
  if (!sub) return 'todo';
  if (sub.review || sub.status === 'done') return 'done';
  if (sub.status === 'canceled') return 'todo';
  return sub.status === 'failed' ? 'fail' : 'now';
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

function stageStates({ workflow: w }: Standing, sub: CloudSubmission | undefined): StageState[] {
  if (w.testReady) return ['done', 'done', 'done', 'done', w.joinUrl ? 'done' : 'now'];
  const unlisted = w.testers?.status === 'failed' ? 'fail' : 'now';
  const list = w.testersApplied && w.testMarketsApplied ? 'done' : unlisted;
  const upload = list === 'done' ? uploadState(sub) : 'todo';
  const sending = upload === 'done' ? sendingState(sub?.review) : 'todo';
  return [list, upload, sending, sending === 'done' ? 'now' : 'todo', 'todo'];
}

export function buildClosedTestPipe(standing: Standing): ClosedTestPipe | undefined {
  const { workflow: w, submission, closed, testReleaseDone } = standing;
  const wentOutEarlier = !w.testReady && testReleaseDone && (!submission || submission.status === 'done');
  if (!closed || wentOutEarlier) return undefined;
  const sub = submission?.track === 'closed' ? submission : undefined;
  const states = stageStates(standing, sub);
  const failIdx = states.indexOf('fail');
  const failed = failIdx >= 0;
  const notes: ClosedTestPipe['notes'] = [
    undefined,
    sub?.release_status === 'draft' && states[1] !== 'todo' ? 'release.pipe.s2Draft' : undefined,
    w.testReady ? undefined : sendingNote(sub?.review, states[2]),
    states[3] === 'now' ? 'release.pipe.s4Now' : undefined,
  ];
  const error = failIdx === 0 ? w.testers?.error : sub?.error || sub?.review?.error;
  const idx = failed || w.testReady ? -1 : states.indexOf('now');
  return { states, notes, idx, failIdx, failed, failText: failed ? error : undefined };
}

/** What stands in the way of starting the test, as keys of texts. */
export function testRequirements({ workflow: w, draft, dirty, emails, closed }: Standing) {
  const [syncing, failed] = [isUnderWay(w.testers), w.testers?.status === 'failed'];
  const hasMarkets = draft.markets.test.length > 0;
  const unsynced = syncing ? 'release.testWaitSync' : 'release.testSubmitSetup';
  const wanted = [
    !hasMarkets && 'release.testMissingMarkets',
    !emails.length && 'release.testMissingEmails',
    dirty && 'release.testSaveSetup',
    !dirty && emails.length > 0 && !w.testersApplied && (failed ? 'release.testSetupFailed' : unsynced),
    !dirty && hasMarkets && !w.testMarketsApplied && !syncing && !failed && 'release.testVerifyMarkets',
    !closed && 'release.moveFromInternal',
  ] as const;
  return wanted.filter((key) => key !== false);
}
