import { runAcceptanceFlows } from '../../../preview/pages/flows/run-flows.ts';
import { emitVerify, type QualityContext } from '../context.ts';
import type { QualityChecksResult } from '../results.ts';
import { timeGate } from '../turn-clock.ts';
import { readyUrl } from './findings.ts';

/** Runs the project's own flows. What fails here is told, but not repaired within the turn. */
export async function runAcceptanceGate(context: QualityContext, result: QualityChecksResult): Promise<void> {
  const { projectDir, inspector, signal, mobile } = context;
  const url = readyUrl(context.preview);
  if (!inspector || !url) return;
  const acceptance = await timeGate(context, 'acceptance', () =>
    runAcceptanceFlows(projectDir, url, inspector, signal, mobile),
  );
  const { status, flows } = acceptance;
  // Flows that were cut off have not passed.
  if (signal.aborted && status !== 'failed') return;
  result.acceptance = acceptance;
  if (status !== 'passed' && status !== 'failed') return;
  const output = JSON.stringify(flows);
  emitVerify(context, {
    kind: 'acceptance',
    ok: status === 'passed',
    attempt: 0,
    count: flows.length,
    output,
  });
}
