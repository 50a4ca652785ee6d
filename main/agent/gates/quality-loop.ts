import { emitGateVerifies, gateRepairSections, recordGateResults } from './code/gate-report.ts';
import { checkCode, type GateRun, runGates } from './code/run-gates.ts';
import { emitVerify, type QualityContext } from './quality-context.ts';
import type { QualityResult, ReviewIssue } from './results.ts';
import { syncReview } from './review/review.ts';
import { reviewRepairSection } from './review/texts.ts';
import { timeGate } from './turn-clock.ts';

const repairHeader = '【澄舟自动检查】刚才的改动有下面的问题。请只修这些,不要顺手改别的,修完用一两句话说明:';

/** Runs the code gates, and has the model repair what they find while attempts and time last. */
export async function runQualityLoop(context: QualityContext): Promise<QualityResult> {
  const { projectDir, git, signal, maxAttempts, deadline } = context;
  const result: QualityResult = {};
  let first: GateRun | undefined;
  let gates: QualityResult = {};

  for (let attempt = 0; attempt < maxAttempts && !signal.aborted; attempt++) {
    const changed = await git.listUncommittedFiles(projectDir);
    const review = attempt === 0 && checkCode(context) ? syncReview(context, changed) : undefined;
    const run = await runGates(context, changed);
    // Gates that were cut off have neither passed nor failed.
    if (signal.aborted) break;
    first ??= run;
    gates = recordGateResults(first, run);
    emitGateVerifies(context, run, attempt);

    const issues = takeReview(context, await review, result);
    const sections = [
      ...gateRepairSections(run),
      ...(issues.length > 0 ? [reviewRepairSection(issues)] : []),
    ];
    if (sections.length === 0 || attempt === maxAttempts - 1 || signal.aborted) break;
    if (Date.now() >= deadline) {
      context.clock.repairTimeout = true;
      break;
    }
    const escalate = run.typecheck?.ok === false || Boolean(run.hygiene?.length);
    const request = [repairHeader, ...sections].join('\n\n');
    const finished = await timeGate(context, 'repair', () => context.repair(request, attempt, escalate));
    if (issues.length > 0) result.review = { issues: issues.length, fixed: finished };
    if (!finished) break;
  }
  return { ...gates, ...result };
}

function takeReview(
  context: QualityContext,
  issues: ReviewIssue[] | undefined,
  result: QualityResult,
): ReviewIssue[] {
  if (!issues) return [];
  const count = issues.length;
  const output = issues.map(({ file, problem }) => `${file}: ${problem}`).join('\n');
  emitVerify(context, { kind: 'review', ok: count === 0, attempt: 0, count, output });
  result.review = { issues: count, fixed: false };
  return issues;
}
