import type { TurnClockMetrics, TurnStep, VerifyStep } from '../../../shared/records/session-event.ts';
import type { EventProps } from '../../operations/tracked.ts';
import { extractGateIssues, type GateCode, type GateIssue, gateCodes, issueId } from './gate-issues.ts';

const keptIssues = 8;

/** How a turn has gone so far. */
export interface TurnMetrics {
  t0: number;
  tools: number;
  toolFails: number;
  model: string;
  input: number;
  output: number;
  verifyFails: number;
  /** By gate: whether each of its runs passed. */
  gates: Map<GateCode, boolean[]>;
  escalated: boolean;
  reviewIssues?: number;
  metrics?: TurnClockMetrics;
  issues: Map<string, GateIssue>;
}

export const newTurnMetrics = (t0: number): TurnMetrics => ({
  t0,
  tools: 0,
  toolFails: 0,
  model: '',
  input: 0,
  output: 0,
  verifyFails: 0,
  gates: new Map(),
  escalated: false,
  issues: new Map(),
});

export function foldTurnEvent(turn: TurnMetrics, event: TurnStep): void {
  if (event.type === 'tool_result') {
    turn.tools++;
    if (!event.ok) turn.toolFails++;
  } else if (event.type === 'usage') {
    turn.model ||= event.model;
    turn.input += event.inputTokens;
    turn.output += event.outputTokens;
  } else if (event.type === 'escalate') turn.escalated = true;
  else if (event.type === 'turn_metrics') turn.metrics = event.metrics;
  else if (event.type === 'verify') foldGateRun(turn, event);
}

function foldGateRun(turn: TurnMetrics, { kind, ok, output, count = 0 }: VerifyStep): void {
  if (!ok) addTurnIssues(turn, extractGateIssues(kind, output));
  if (kind === 'review') {
    turn.reviewIssues = (turn.reviewIssues ?? 0) + count;
    return;
  }
  if (!ok) turn.verifyFails++;
  const gate = gateCodes[kind ?? 'typecheck'];
  if (gate) turn.gates.set(gate, [...(turn.gates.get(gate) ?? []), ok]);
}

function addTurnIssues({ issues }: TurnMetrics, found: GateIssue[]): void {
  for (const issue of found) {
    if (issues.size < keptIssues && !issues.has(issueId(issue))) issues.set(issueId(issue), issue);
  }
}

function gateResult(runs: readonly boolean[]): 'pass' | 'fixed' | 'fail' {
  if (!runs.at(-1)) return 'fail';
  return runs[0] ? 'pass' : 'fixed';
}

/** Only the first entries of an event are kept, so the order says what matters most. */
export function turnDoneProps(turn: TurnMetrics, outcome: string, now: number): EventProps {
  const { t0, tools, toolFails, verifyFails, model, input, output, gates, metrics } = turn;
  const props = {
    outcome,
    ms: now - t0,
    tools,
    tool_fails: toolFails,
    verify_fails: verifyFails,
    model,
    input,
    output,
    ...Object.fromEntries([...gates].map(([gate, runs]) => [gate, gateResult(runs)])),
    rv_issues: turn.reviewIssues,
    escalated: turn.escalated || undefined,
    ...(metrics && turnClockProps(metrics)),
  };
  return Object.fromEntries(Object.entries(props).filter(([, value]) => value !== undefined));
}

function turnClockProps(clock: TurnClockMetrics): EventProps {
  const gates = Object.entries(clock.gates).filter(([name]) => /^[a-z]+$/.test(name));
  return {
    tool_ms: clock.toolMs,
    model_ms: clock.modelMs,
    scenario: clock.scenario,
    review_mode: clock.reviewMode,
    review_async: clock.reviewMode === 'async' || undefined,
    review_timeout: clock.reviewTimeout,
    ...Object.fromEntries(gates.map(([name, ms]) => [`${name}_ms`, ms])),
    repair_timeout: clock.repairTimeout,
    tests_skipped_env: clock.testsSkippedEnv,
    llm_errors: clock.llmErrors || undefined,
    llm_timeouts: clock.llmTimeouts || undefined,
  };
}

export function turnIssuesProps({ issues, gates, metrics, model }: TurnMetrics, stack: string): EventProps {
  const stateOf = (runs?: boolean[]) => (runs ? (runs.at(-1) ? 'fixed' : 'fail') : 'open');
  const listed = [...issues].flatMap(([id, { gate, sample }], number) => [
    [`s${number}`, id],
    [`e${number}`, sample],
    [`r${number}`, stateOf(gates.get(gate))],
  ]);
  return { stack, scenario: metrics?.scenario ?? '', model, ...Object.fromEntries(listed) };
}
