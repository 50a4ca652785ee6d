import type { StorePlatform } from '../../../../shared/records/product-code.ts';
import type { CloudSubmission } from '../../../../shared/records/publishing/cloud-app.ts';
import type { BoardReport } from '../../../../shared/records/publishing/publish-board.ts';
import type { ReleaseDraft } from '../../../../shared/records/publishing/release-workflow.ts';
import { readyBuildOf } from '../../../../shared/release/store-rows.ts';
import { lastSubmissionOf } from '../../../../shared/release/submissions.ts';
import type { ReviewLoginGate } from '../../../release/draft/review-login-gate.ts';

export interface ReviewLoginForm {
  /** Whether the app has a sign-in; open until the person has said it. */
  need?: 'yes' | 'no';
  username: string;
  password: string;
  notes: string;
  beta: string;
  what: string;
}

export function reviewLoginFormOf({ content }: ReleaseDraft): ReviewLoginForm {
  const { login, reviewLogin, reviewConfirmed } = content;
  // a confirmed "no" keeps the stored account, which must not turn it into a "yes"
  const saidNo = reviewConfirmed && login === 'no';
  return {
    need: saidNo ? 'no' : login === 'yes' || reviewLogin?.username ? 'yes' : undefined,
    username: reviewLogin?.username ?? '',
    password: reviewLogin?.password ?? '',
    notes: content.reviewInstructions ?? '',
    beta: content.betaDescription ?? '',
    what: content.whatToTest ?? '',
  };
}

export const canSaveReviewLogin = ({ need, username, password }: ReviewLoginForm): boolean =>
  need === 'no' || (need === 'yes' && Boolean(username.trim() && password));

export function withReviewLogin(draft: ReleaseDraft, changes: Partial<ReviewLoginForm>): ReleaseDraft {
  const { need, username, password, notes, beta, what } = { ...reviewLoginFormOf(draft), ...changes };
  const stored = draft.content.reviewLogin ?? null;
  const isStored = stored?.username === username.trim() && stored.password === password;
  return {
    ...draft,
    content: {
      ...draft.content,
      login: need ?? draft.content.login,
      reviewLogin: need === 'yes' && !isStored ? { username: username.trim(), password } : stored,
      reviewInstructions: notes.trim(),
      betaDescription: beta.trim(),
      whatToTest: what.trim(),
      reviewConfirmed: true,
    },
  };
}

interface DueFacts {
  board: BoardReport;
  subs: readonly CloudSubmission[];
  platform: StorePlatform;
  loaded: boolean;
  gate: ReviewLoginGate;
}

/** The card belongs into the board's main flow: a build waits for it, or Apple has turned one down. */
export function isReviewLoginDue({ board, subs, platform, loaded, gate }: DueFacts): boolean {
  const build = readyBuildOf(board, 'ios');
  if (platform !== 'ios' || !loaded || board.newCommits || !build) return false;
  const submission = lastSubmissionOf(build, subs);
  return submission ? submission.testflight?.stage === 'rejected' : gate !== 'ok';
}
