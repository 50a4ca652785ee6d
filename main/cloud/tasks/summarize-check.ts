/*
 * Boils a check down to counts and a short list of problems.
 */
import type { CheckResult } from '../../../shared/records/publishing/publish-board.ts';
import { cutText } from '../../../shared/text/cut-text.ts';

const severities = { block: '不改不能发', warn: '建议改', info: '提示' };

/** A check in short, for whoever asked for it from elsewhere. */
export function summarizeCheck({ items }: CheckResult) {
  // A waived failure is counted nowhere, neither as passed nor as a problem.
  const failing = items.filter((item) => item.status === 'fail' && !item.waived);
  const mustFix = failing.filter((item) => item.severity === 'block').length;
  // The counts cover every failure, the list only the first twenty: 25 failures with one blocking
  // give `mustFix` 1, `shouldFix` 24 and 20 problems.
  return {
    passed: items.filter((item) => item.status === 'pass').length,
    mustFix,
    shouldFix: failing.length - mustFix,
    problems: failing.slice(0, 20).map(({ target, severity, title, detail, fix }) => ({
      target,
      severity: severities[severity],
      title,
      detail: cutText(detail, 300),
      ...(fix && { howTo: cutText(fix.howTo, 300), tovaCanFix: fix.aiFixable }),
    })),
  };
}
