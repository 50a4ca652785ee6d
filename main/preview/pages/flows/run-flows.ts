import { join } from 'node:path';
import { readIfThere } from '../../../../common/files/read-if-there.ts';
import type { AcceptanceResult, FlowResult } from '../../../../shared/records/chat-message.ts';
import { messageOf } from '../../../operations/errors.ts';
import { desktopView, type InspectPage, phoneView } from '../inspection.ts';
import { type AcceptanceFlow, readFlows } from './flow-file.ts';

const flowsFile = 'tests/tova-flows.json';

/** Runs the flows that a project keeps in its file against its preview, one after another. */
export async function runAcceptanceFlows(
  projectDir: string,
  previewUrl: string,
  inspect: InspectPage,
  signal?: AbortSignal,
  mobile = false,
): Promise<AcceptanceResult> {
  const text = await readIfThere(join(projectDir, flowsFile));
  if (text === undefined) return { status: 'not-configured', flows: [] };
  const flows = readFlows(text);
  if (!flows)
    return { status: 'failed', flows: [badFlow(flowsFile, '验收文件格式不正确,每条流程至少需要一个断言。')] };

  const results: FlowResult[] = [];
  for (const flow of flows) {
    if (signal?.aborted) break;
    results.push(await runInPreview(flow, previewUrl, inspect, mobile ? phoneView : desktopView, signal));
  }
  return { status: overall(results, signal?.aborted === true), flows: results };
}

async function runInPreview(
  flow: AcceptanceFlow,
  previewUrl: string,
  inspect: InspectPage,
  view: { width: number; height: number },
  signal: AbortSignal | undefined,
): Promise<FlowResult> {
  const { name } = flow;
  const url = URL.parse(flow.path, previewUrl);
  if (url?.origin !== new URL(previewUrl).origin) return badFlow(name, '流程地址必须位于当前预览内。');
  try {
    const report = await inspect(url.href, { ...view, noScreenshot: true, flow, signal });
    const result = report.flow;
    if (!result) return { name, status: 'blocked', checks: 0, detail: '当前检查器不支持功能流程验收。' };
    return result.status === 'passed' && result.checks < 1 ? badFlow(name, '没有执行有效断言。') : result;
  } catch (error) {
    const detail = messageOf(error).slice(0, 300);
    return { name, status: signal?.aborted ? 'blocked' : 'failed', checks: 0, detail };
  }
}

function overall(flows: FlowResult[], isStopped: boolean): AcceptanceResult['status'] {
  if (flows.some(({ status }) => status === 'failed')) return 'failed';
  return isStopped || flows.some(({ status }) => status === 'blocked') ? 'partial' : 'passed';
}

const badFlow = (name: string, detail: string): FlowResult => ({
  name,
  status: 'failed',
  checks: 0,
  cause: 'badFlow',
  detail,
});
