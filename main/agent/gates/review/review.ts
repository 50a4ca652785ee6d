import { orStopped } from '../../../../common/waiting/or-stopped.ts';
import type { TokenUsage } from '../../../../shared/records/chat-message.ts';
import { getQualitySettings } from '../../../models/quality-settings.ts';
import { messageOf } from '../../../operations/errors.ts';
import { gateEnabled, type QualityContext, type ReviewContext } from '../quality-context.ts';
import type { BackgroundReviewResult, ReviewIssue } from '../results.ts';
import { timeGate } from '../turn-clock.ts';
import { reviewDiff } from './diff-text.ts';
import { callReviewModel } from './review-call.ts';

const timeLimit = (ms: number) => AbortSignal.timeout(Math.max(1, Math.round(ms)));

/** Asks the reviewer, and the main model when that fails. Nothing when neither answers. */
async function reviewWithFallback(
  { model, reviewModel, reviewSystem, request, usage }: ReviewContext & { usage: TokenUsage },
  diff: string,
  stop: AbortSignal,
): Promise<ReviewIssue[] | undefined> {
  for (const reviewer of reviewModel ? [reviewModel, model] : [model]) {
    if (stop.aborted) break;
    try {
      const signal = AbortSignal.any([stop, timeLimit(getQualitySettings().reviewCallTimeoutMs ?? 150_000)]);
      const answer = await orStopped(callReviewModel(reviewer, reviewSystem, request, diff, signal), signal);
      usage.input += answer.usage.input;
      usage.output += answer.usage.output;
      usage.cached += answer.usage.cached;
      return answer.issues;
    } catch (error) {
      if (!stop.aborted) console.warn('[quality] A review has failed:', messageOf(error));
    }
  }
  return undefined;
}

/** The review that the turn waits for. Never fails: the turn goes on without it. */
export function syncReview(
  context: QualityContext,
  changed: readonly string[],
): Promise<ReviewIssue[] | undefined> {
  const { plan, signal, clock } = context;
  const review = async () => {
    const diff = gateEnabled('review') && plan.review === 'sync' && (await reviewDiff(context, changed));
    if (!diff) return undefined;
    const late = timeLimit(plan.reviewTimeoutMs);
    const issues = await reviewWithFallback(context, diff.text, AbortSignal.any([signal, late]));
    if (!issues && late.aborted && !signal.aborted) clock.reviewTimeout = true;
    return issues;
  };
  return timeGate(context, 'review', review).catch((error) => {
    console.warn('[quality] The change could not be reviewed:', error);
    return undefined;
  });
}

export interface BackgroundReview {
  /** Never fails. */
  result: Promise<BackgroundReviewResult>;
  cancel(): void;
}

/** A review that outlasts its turn. */
export function backgroundReview(context: ReviewContext, turnId: string, diff: string): BackgroundReview {
  const stop = new AbortController();
  const usage = { input: 0, output: 0, cached: 0 };
  const started = Date.now();
  const result = reviewWithFallback({ ...context, usage }, diff, stop.signal).then(
    (found): BackgroundReviewResult => {
      const outcome = stop.signal.aborted ? 'cancelled' : found ? 'done' : 'failed';
      const issues = (outcome === 'done' && found) || [];
      return { turnId, outcome, issues, ms: Date.now() - started, usage };
    },
  );
  return { result, cancel: () => stop.abort() };
}
