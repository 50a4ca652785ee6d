import type { ReviewMode, TurnClockMetrics, TurnScenario } from '../../../shared/records/session-event.ts';

/** Milliseconds by gate. */
export type GateTimings = TurnClockMetrics['gates'];
export type GateName = keyof GateTimings;

export interface TurnFigures {
  testsSkippedEnv?: number;
  scenario?: TurnScenario;
  reviewMode?: ReviewMode;
}

/** Where the time of one turn goes. */
export class TurnClock {
  readonly startedAt = Date.now();
  readonly gates: GateTimings = {};
  toolMs = 0;
  modelMs = 0;
  llmErrors = 0;
  llmTimeouts = 0;
  /** The time for repairs was over before all was mended. */
  repairTimeout = false;
  reviewTimeout = false;
  readonly #toolStarts = new Map<string, number>();

  toolStart(callId: string): void {
    this.#toolStarts.set(callId, Date.now());
  }

  toolEnd(callId: string): void {
    const now = Date.now();
    this.toolMs += now - (this.#toolStarts.get(callId) ?? now);
    this.#toolStarts.delete(callId);
  }

  metrics(figures: TurnFigures = {}): TurnClockMetrics {
    const { testsSkippedEnv, scenario, reviewMode } = figures;
    const { llmErrors, llmTimeouts, repairTimeout, reviewTimeout } = this;
    return {
      gates: Object.fromEntries(Object.entries(this.gates).map(([gate, ms]) => [gate, Math.round(ms)])),
      toolMs: Math.round(this.toolMs),
      modelMs: Math.round(this.modelMs),
      ...(llmErrors > 0 && { llmErrors }),
      ...(llmTimeouts > 0 && { llmTimeouts }),
      ...(repairTimeout && { repairTimeout }),
      ...(testsSkippedEnv ? { testsSkippedEnv } : {}),
      ...(scenario && { scenario }),
      ...(reviewMode && { reviewMode }),
      ...(reviewTimeout && { reviewTimeout }),
    };
  }
}

function addTiming(timings: GateTimings, gate: GateName, ms: number): void {
  timings[gate] = (timings[gate] ?? 0) + ms;
}

/** Adds the time that the work takes to its gate, however it ends. */
export async function timeGate<T>(
  { clock }: { clock: TurnClock },
  gate: GateName,
  work: () => Promise<T>,
): Promise<T> {
  const started = performance.now();
  try {
    return await work();
  } finally {
    addTiming(clock.gates, gate, performance.now() - started);
  }
}
