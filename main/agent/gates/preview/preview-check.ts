import { orStopped } from '../../../../common/waiting/or-stopped.ts';
import { tailText } from '../../../../shared/text/cut-text.ts';
import { messageOf } from '../../../operations/errors.ts';
import { checkOutcome } from '../code/gate-report.ts';
import { emitVerify, type QualityContext } from '../quality-context.ts';
import type { CrawlResult, QualityChecksResult } from '../results.ts';
import { timeGate } from '../turn-clock.ts';
import { problemText } from './findings.ts';

const gameHeader =
  '【澄舟自动检查】自动试玩(手机视口:等游戏启动 → 看画面在不在动 → 模拟点按 / 滑动 / 方向键约 6 秒)发现下面的问题。请只修这些问题,保留 gameHook 的 scene / start / score / over 调用,不要顺手改别的;修完用 inspect_preview(viewport=mobile,playtest=true)确认,再用一两句话说明:';
const pagesHeader =
  '【澄舟自动检查】逐页打开预览巡检发现下面这些报错(页面路径 + console 报错 / 失败请求 / dev server 报错;「[点击「按钮」后]」= 点了那个按钮之后才出现的)。请只修这些问题,不要顺手改别的;修完用一两句话说明:';

/** Looks at the running product, and has the model repair what is wrong while attempts and time last. */
export async function runPreviewCheck(context: QualityContext, result: QualityChecksResult): Promise<void> {
  const { signal, maxAttempts, deadline } = context;
  for (let attempt = 0; attempt < maxAttempts; attempt++) {
    const seen = await timeGate(context, 'preview', () => lookAtProduct(context));
    // A look that was cut off has neither passed nor failed.
    if (!seen || signal.aborted) return;
    const { output, ...counts } = seen;
    const ok = output === '';
    emitVerify(context, { kind: 'preview', pages: seen.pages, ok, attempt, output });
    result.previewCheck = { ...checkOutcome({ ok, output }, attempt > 0), ...counts };

    if (ok || attempt === maxAttempts - 1) return;
    if (Date.now() >= deadline) {
      context.clock.repairTimeout = true;
      return;
    }
    const request = `${context.game ? gameHeader : pagesHeader}\n\n${tailText(output, 5000)}`;
    if (!(await timeGate(context, 'repair', () => context.repair(request, attempt, true)))) return;
  }
}

/** Nothing when there is no preview to judge. One that fails to start is a finding. */
async function lookAtProduct(context: QualityContext): Promise<CrawlResult | undefined> {
  const { preview, template, failed, signal } = context;
  let failure = '';
  const hasFailed = failed.some(({ kind }) => kind === 'preview' || kind === 'acceptance');
  // An app takes minutes to bundle: it is looked at only when somebody has started it, or when it was broken.
  const isLeftOff = template === 'mobile-expo' && preview.state.status === 'stopped' && !hasFailed;
  if (preview.state.status !== 'ready' && !isLeftOff) {
    await orStopped(preview.start(), signal).catch((error) => {
      failure = messageOf(error);
    });
  }
  const { status } = preview.state;
  if (status === 'stopped' || signal.aborted) return undefined;
  if (status !== 'ready') {
    const log = [`preview not ready: ${status}`, preview.recentLogs(30), failure].filter(Boolean).join('\n');
    return { pages: 0, clicks: 0, output: problemText(log, []) };
  }
  const crawled = await context.crawl();
  return crawled.pages > 0 ? crawled : undefined;
}
