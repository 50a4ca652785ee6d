import type { AcceptanceResult, TokenUsage } from '../../../shared/records/chat-message.ts';
import type { PlaytestResult } from '../../preview/pages/playtest/judge-playtest.ts';

/** How a check stood at the end of a turn. */
export interface CheckOutcome {
  ok: boolean;
  /** It failed first and passes now. */
  repaired: boolean;
  /** The end of what went wrong, when it still fails. */
  output?: string;
  /** At fault, where the check is about single files. */
  files?: string[];
}

export interface QualityResult {
  typecheck?: CheckOutcome;
  hygiene?: Omit<CheckOutcome, 'output'> & { problems?: string[] };
  tests?: CheckOutcome & { count: number };
  /** Test files that can't run on this computer. */
  testsSkippedEnv?: number;
  /** `fixed`: the repair that carried the findings came to its end. */
  review?: { issues: number; fixed: boolean };
}

export interface PreviewCheck extends CheckOutcome {
  pages: number;
  clicks: number;
  playtest?: PlaytestResult['status'];
}

export interface QualityChecksResult {
  quality?: QualityResult;
  /** The type check. */
  verify?: CheckOutcome;
  previewCheck?: PreviewCheck;
  acceptance?: AcceptanceResult;
}

export interface TypecheckResult {
  ok: boolean;
  output: string;
}

export interface CrawlResult {
  /** How many were tried. */
  pages: number;
  /** Empty when all is well. */
  output: string;
  clicks: number;
  playtest?: PlaytestResult['status'];
}

export interface ReviewIssue {
  file: string;
  problem: string;
  fix: string;
}

export interface BackgroundReviewResult {
  turnId: string;
  outcome: 'done' | 'failed' | 'cancelled';
  issues: ReviewIssue[];
  ms: number;
  usage: TokenUsage;
}
