import { sourceOf } from '../../../../common/source-of.ts';
import { orStopped } from '../../../../common/waiting/or-stopped.ts';
import { pollUntil } from '../../../../common/waiting/poll-until.ts';
import type { FlowResult } from '../../../../shared/records/chat-message.ts';
import { type Clock, realClock } from '../clock.ts';
import { clickOn, fillIn, isMet } from '../in-page/flow-steps.ts';
import type { AcceptanceFlow, Expectation, FlowStep } from './flow-file.ts';

const flowMs = 30_000;
const operationMs = 5000;
const patienceMs = 3000;
const pollMs = 100;

const texts = {
  stopped: () => '验收已停止。',
  late: () => '验收超时,未确认剩余步骤。',
  noField: (n: number) => `第 ${n} 步:输入控件不存在或不可编辑。`,
  noButton: (n: number) => `第 ${n} 步:按钮不存在或不可点击。`,
  notMet: (n: number) => `第 ${n} 步:页面结果与预期不符。`,
  notDone: (n: number) => `第 ${n} 步未能完成,请检查页面或选择器。`,
  heldBack: () => '流程触发了被拦截的网络请求,未验证真实后台保存或外部服务。',
  notSaved: () => '后台写入未验证。',
};

export interface FlowPage {
  evaluate<T>(script: string): Promise<T>;
  reload(): Promise<void>;
}

/** How a flow ended before its last step. */
interface Ending {
  status: FlowResult['status'];
  cause: keyof typeof texts;
}

/** Runs one flow in a page that is loaded and can't write to any server. */
export async function runAcceptanceFlow(
  page: FlowPage,
  flow: AcceptanceFlow,
  blockedCount: () => number,
  signal?: AbortSignal,
  clock: Clock = realClock,
): Promise<FlowResult> {
  const end = clock.now() + flowMs;
  const isBlocked = () => blockedCount() > 0;
  const inTime = <T>(work: Promise<T>) => {
    const ms = Math.min(operationMs, end - clock.now());
    return orStopped(work, AbortSignal.timeout(Math.max(1, Math.ceil(ms))));
  };
  const evaluate = <T>(script: string) => inTime(page.evaluate<T>(script));
  let checks = 0;

  /** As a user does, waits for what the step before has set off, such as a page that slides in. */
  async function until(script: string, cause: Ending['cause']): Promise<Ending | undefined> {
    const decided = await pollUntil(
      async () => (await evaluate<boolean>(script)) || isBlocked() || signal?.aborted || undefined,
      { everyMs: pollMs, timeoutMs: Math.min(patienceMs, end - clock.now()), ...clock },
    );
    if (isBlocked()) return { status: 'blocked', cause: 'heldBack' };
    if (signal?.aborted) return { status: 'blocked', cause };
    return decided ? undefined : { status: 'failed', cause };
  }

  async function expect(step: Expectation): Promise<Ending | undefined> {
    const ending = await until(sourceOf(isMet, step), 'notMet');
    if (!ending) checks += 1;
    return ending;
  }

  async function perform(step: FlowStep): Promise<Ending | undefined> {
    if (step.type === 'fill') return until(sourceOf(fillIn, step.selector, step.value), 'noField');
    if (step.type === 'click') return until(sourceOf(clickOn, step.selector), 'noButton');
    if (step.type === 'reload') {
      await inTime(page.reload());
      return undefined;
    }
    return expect(step);
  }

  async function take(step: FlowStep): Promise<Ending | undefined> {
    if (signal?.aborted) return { status: 'blocked', cause: 'stopped' };
    if (clock.now() >= end) return { status: 'blocked', cause: 'late' };
    try {
      const ending = await perform(step);
      if (ending || step.type === 'reload') return ending;
      await clock.sleep(pollMs);
      return isBlocked() ? { status: 'blocked', cause: 'heldBack' } : undefined;
    } catch {
      const status = isBlocked() || signal?.aborted ? 'blocked' : 'failed';
      return { status, cause: 'notDone' };
    }
  }

  const resultOf = (ending: Ending, step: number): FlowResult => ({
    name: flow.name,
    checks,
    ...ending,
    step,
    detail: texts[ending.cause](step),
  });

  for (const [index, step] of flow.steps.entries()) {
    const ending = await take(step);
    if (ending) return resultOf(ending, index + 1);
  }
  if (isBlocked()) return resultOf({ status: 'blocked', cause: 'notSaved' }, flow.steps.length);
  return { name: flow.name, checks, status: 'passed' };
}
