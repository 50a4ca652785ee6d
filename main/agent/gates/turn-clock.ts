import type { ReviewMode, TurnClockMetrics, TurnScenario } from '../../../shared/records/session-event.ts';

/** Milliseconds by gate. */
export type GateTimings = TurnClockMetrics['gates'];
export type GateName = keyof GateTimings;

export interface TurnFigures {
  repairTimeout?: boolean;
  testsSkippedEnv?: number;
  scenario?: TurnScenario;
  reviewMode?: ReviewMode;
  reviewTimeout?: boolean;
}

/** Where the time of one turn goes. */
export class TurnClock {
  readonly gates: GateTimings = {};
  toolMs = 0;
  modelMs = 0;
  llmErrors = 0;
  llmTimeouts = 0;
  repairTimeout = false;
  readonly #toolStarts = new Map<string, number>();

  toolStart(callId: string, at = Date.now()): void {
    this.#toolStarts.set(callId, at);
  }

  toolEnd(callId: string, at = Date.now()): void {
    this.toolMs += at - (this.#toolStarts.get(callId) ?? at);
    this.#toolStarts.delete(callId);
  }

  metrics(figures: TurnFigures = {}): TurnClockMetrics {
    const { repairTimeout, testsSkippedEnv, scenario, reviewMode, reviewTimeout } = figures;
    const { llmErrors, llmTimeouts } = this;
    return {
      gates: Object.fromEntries(Object.entries(this.gates).map(([gate, ms]) => [gate, Math.round(ms)])),
      toolMs: Math.round(this.toolMs),
      modelMs: Math.round(this.modelMs),
      ...(llmErrors > 0 && { llmErrors }),
      ...(llmTimeouts > 0 && { llmTimeouts }),
      ...((repairTimeout || this.repairTimeout) && { repairTimeout: true }),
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
