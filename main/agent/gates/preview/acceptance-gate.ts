import type { FlowResult } from '../../../../shared/records/chat-message.ts';
import { runAcceptanceFlows } from '../../../preview/pages/flows/run-flows.ts';
import { addPendingNote } from '../../context/pending-notes.ts';
import { emitVerify, type QualityContext } from '../quality-context.ts';
import type { QualityChecksResult } from '../results.ts';
import { timeGate } from '../turn-clock.ts';
import { readyUrl } from './findings.ts';

const failureNote = (flows: FlowResult[]) =>
  [
    '上一轮回合末的功能流程验收(tests/tova-flows.json)没有通过,用户看到那一轮标为失败。下次改动时一并修好:是产品的问题就修产品,是流程过时了就改流程:',
    ...flows
      .filter(({ status }) => status === 'failed')
      .map(({ name, detail = '' }) => `- ${name}:${detail}`),
  ].join('\n');

/** Runs the project's own flows. What fails here is not repaired within the turn: the model hears of it in the next. */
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
  if (status === 'passed') return;
  await addPendingNote(projectDir, failureNote(flows)).catch((error) =>
    console.warn('[quality] The failure of a flow was not kept:', error),
  );
}
