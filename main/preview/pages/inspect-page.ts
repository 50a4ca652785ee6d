import { randomUUID } from 'node:crypto';
import { sourceOf } from '../../../common/source-of.ts';
import { pollUntil } from '../../../common/waiting/poll-until.ts';
import type { HiddenPage, WebSession, Windows } from '../../../desktop/windows.ts';
import type { FlowResult } from '../../../shared/records/chat-message.ts';
import { runClickSmoke, smokeHooks } from './click-smoke.ts';
import { type Clock, clockUntil, realClock } from './clock.ts';
import { openReadOnlyGate } from './flows/read-only-gate.ts';
import { type FlowPage, runAcceptanceFlow } from './flows/run-flow.ts';
import { isAwake } from './in-page/flow-steps.ts';
import { hasContent, readPage, readText } from './in-page/read-page.ts';
import {
  desktopView,
  type InspectOptions,
  type InspectPage,
  type InspectReport,
  phoneView,
} from './inspection.ts';
import type { PlaytestResult } from './playtest/judge-playtest.ts';
import { runPlaytest } from './playtest/run-playtest.ts';
import { isConsoleNoise } from './watching/console-lines.ts';
import { watchForLoop } from './watching/endless-loop.ts';
import { collectProblems, type PageProblems } from './watching/page-problems.ts';
import { PageTraffic } from './watching/page-traffic.ts';

const flowLoadMs = 15_000;
/** A first visit may have to wait for the whole page to be built. */
const loadMs = 60_000;
const quiet = { quietMs: 500, timeoutMs: 6000 };
const drawingMs = 1500;
/** On a busy computer an app draws its first screen seconds after it has loaded, and then waits for a website in it. */
const firstScreen = { quietMs: 8000, timeoutMs: loadMs };
const operationMs = 5000;
const stopped = '验收已停止';

/** Opens pages of running previews out of sight, and tells what is on them and what went wrong. */
export function createPageInspector({
  windows,
  clock = realClock,
  hangingMs,
}: {
  windows: Windows;
  clock?: Clock;
  hangingMs?: number;
}): InspectPage {
  return async (url, options = {}) => {
    const { signal } = options;
    if (signal?.aborted) throw new Error(stopped);
    const hanging = new AbortController();
    const watch = (page: HiddenPage) => watchForLoop(page, (error) => hanging.abort(error), hangingMs);
    const end = signal ? AbortSignal.any([signal, hanging.signal]) : hanging.signal;
    try {
      return await inspect(windows, url, { ...options, signal: end }, clockUntil(end, clock), watch);
    } catch (error) {
      if (signal?.aborted) throw new Error(stopped, { cause: error });
      throw hanging.signal.aborted ? hanging.signal.reason : error;
    }
  };
}

async function inspect(
  windows: Windows,
  url: string,
  options: InspectOptions,
  clock: Clock,
  watch: (page: HiddenPage) => () => void,
): Promise<InspectReport> {
  const { flow, signal, clickThrough, playtest, noScreenshot } = options;
  const { origin } = new URL(url);
  const traffic = new PageTraffic({ onlyOrigin: flow && origin, clock });
  traffic.blockWrites = flow !== undefined;

  await using cleanup = new AsyncDisposableStack();
  const session = flow
    ? await openFlowSession(windows, origin, traffic, cleanup)
    : await openPreviewSession(windows, origin, cleanup);
  const { width = desktopView.width, height = desktopView.height } = playtest ? phoneView : options;
  const page = await windows.openHiddenPage({ session, width, height, allow: traffic.allow, signal });
  cleanup.defer(() => page.close());
  traffic.watch(page);
  const problems = collectProblems(page, origin);

  const load = () => (flow ? loadForFlow(page, url) : page.load(url, { timeoutMs: loadMs }));
  await load();
  cleanup.defer(watch(page));
  const isEnough = async () => page.closed || (await page.runInFrames(sourceOf(hasContent))).includes(true);
  await traffic.waitUntilQuiet({ ...firstScreen, isEnough });
  // What a flow waits for, its steps say.
  if (!flow) await traffic.waitUntilQuiet(quiet);
  await clock.sleep(drawingMs);
  const flowResult =
    flow &&
    (await runAcceptanceFlow(flowPage(page, traffic, load), flow, () => traffic.blockedCount, signal));

  const { overlay, ...content } = await page.run<ReturnType<typeof readPage>>(sourceOf(readPage));
  if (overlay) problems.consoleErrors.unshift(`[dev overlay] ${overlay}`);
  const texts = await page.runInFrames<string>(sourceOf(readText));
  const text = texts.filter((one) => one.trim()).join('\n\n');
  const report: InspectReport = {
    ...content,
    text: text.replace(/\n{3,}/g, '\n\n').slice(0, 4000),
    ...problems,
  };
  if (flowResult) report.flow = withProblems(flowResult, problems);
  if (clickThrough && !overlay) {
    report.clicked = await runClickSmoke(
      page,
      url,
      clickThrough,
      smokeHooks(traffic, problems.consoleErrors),
      clock,
    );
  }
  if (playtest) {
    report.playtest = overlay ? notPlayed : await runPlaytest(page, url, problems.consoleErrors, clock);
  }
  if (!noScreenshot) report.screenshot = await page.capture();
  return report;
}

/** As the user sees the preview, signed in or not. */
async function openPreviewSession(
  windows: Windows,
  origin: string,
  cleanup: AsyncDisposableStack,
): Promise<WebSession> {
  const session = await windows.session();
  cleanup.defer(() => session.end().catch(() => {}));
  await session.put(await windows.siteState(origin));
  return session;
}

/** Empty, and with no way to write to the server or to reach another one. */
async function openFlowSession(
  windows: Windows,
  origin: string,
  traffic: PageTraffic,
  cleanup: AsyncDisposableStack,
): Promise<WebSession> {
  const gate = await openReadOnlyGate(origin, () => traffic.countBlocked());
  cleanup.defer(() => gate.close());
  const session = await windows.session({ name: `tova-acceptance-${randomUUID()}`, proxy: gate.address });
  cleanup.defer(() => session.end().catch(() => {}));
  return session;
}

async function loadForFlow(page: HiddenPage, url: string): Promise<void> {
  await page.load(url, { timeoutMs: flowLoadMs }).catch((error: Error) => {
    throw error.message === 'net::ERR_TIMED_OUT' ? new Error('预览加载超时', { cause: error }) : error;
  });
}

/** A step that follows a click on a link belongs to the page that the link leads to. */
function flowPage(page: HiddenPage, traffic: PageTraffic, reload: () => Promise<void>): FlowPage {
  const isThere = async () => {
    if (page.closed) return true;
    if (traffic.isLeaving) return undefined;
    return (await page.run<boolean>(sourceOf(isAwake)).catch(() => false)) || undefined;
  };
  return {
    reload,
    async evaluate(script) {
      await pollUntil(isThere, { everyMs: 50, timeoutMs: operationMs });
      return page.run(script);
    },
  };
}

/** What the page complained about meanwhile spoils a flow that went well. */
function withProblems(result: FlowResult, { consoleErrors, failedRequests }: PageProblems): FlowResult {
  const isSpoilt = [...consoleErrors, ...failedRequests].some((line) => !isConsoleNoise(line));
  if (result.status !== 'passed' || !isSpoilt) return result;
  return { ...result, status: 'failed', cause: 'pageErrors', detail: '流程执行时发现页面或请求错误。' };
}

const notPlayed: PlaytestResult = {
  status: 'failed',
  detail: '页面有构建 / 运行错误浮层,没法试玩;先修掉报错。',
  blank: false,
  shots: [],
};
