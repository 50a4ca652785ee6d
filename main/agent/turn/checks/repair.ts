import type { NamedModel } from '../../../models/model.ts';
import { type StepOptions, streamStep } from '../stream/stream-step.ts';
import { isSound, type TurnState } from '../turn-state.ts';

export interface RepairRequest {
  content: string;
  /** 0 for the first repair. */
  attempt: number;
  /** Where a stronger model is at hand and allowed. */
  stronger?: NamedModel;
  deadline: number;
}

/** The suggestions of what to do next belong to the end of a reply, and the repair will write its own. */
const withoutNextLines = (text: string) => text.replace(/^[ \t]*(?:\*\*)?NEXT[:：].*$/gim, '').trimEnd();

/** Has the model mend what a gate has found. False when it didn't come to its end: checking again makes no sense. */
export async function repair(
  turn: TurnState,
  steps: StepOptions,
  { content, attempt, stronger, deadline }: RepairRequest,
): Promise<boolean> {
  const { acc } = turn;
  const escalation = attempt > 0 ? stronger : undefined;
  if (escalation) {
    turn.escalated = true;
    turn.tell({ type: 'escalate', model: escalation.id });
  }
  acc.text = `${withoutNextLines(acc.text)}\n\n`;
  turn.tell({ type: 'text', delta: '\n\n' });

  const budget = AbortSignal.timeout(Math.max(1, Math.ceil(deadline - Date.now())));
  const signal = AbortSignal.any([turn.signal, budget]);
  const { finishReason, error: earlier } = acc;
  steps.remember([{ role: 'user', content }]);
  try {
    await streamStep(escalation ?? turn.main, steps, { signal, effort: 'low' });
    // What was cut short before the repair still is.
    if (acc.finishReason === 'stop') acc.finishReason = finishReason;
    return isSound(turn);
  } catch (error) {
    if (!budget.aborted || turn.signal.aborted) throw error;
    // Out of time is no failure of the turn.
    Object.assign(acc, { finishReason, error: earlier });
    turn.clock.repairTimeout = true;
    return false;
  }
}
