import type { SessionEvent } from '../../../shared/records/session-event.ts';
import type { EventProps } from '../../operations/tracked.ts';
import {
  foldTurnEvent,
  newTurnMetrics,
  type TurnMetrics,
  turnDoneProps,
  turnIssuesProps,
} from './turn-metrics.ts';

export interface TurnRecorderParts {
  track(name: string, props: EventProps): void;
  templateOf(projectId: string): Promise<string | undefined>;
  now?(): number;
}

/** Listens to the events of all projects and tells in a usage event how each turn went. */
export function makeRecordTurnEvent({ track, templateOf, now = Date.now }: TurnRecorderParts) {
  const running = new Map<string, TurnMetrics>();

  async function reportTurnIssues(turn: TurnMetrics, projectId: string): Promise<void> {
    const stack = await templateOf(projectId).catch(() => undefined);
    track('turn.issues', turnIssuesProps(turn, stack ?? 'unknown'));
  }

  return ({ projectId, event }: SessionEvent): void => {
    if (!('turnId' in event)) return;
    const turn = running.get(projectId);
    if (event.type === 'turn_start') running.set(projectId, newTurnMetrics(now()));
    else if (event.type === 'review_async') {
      track('turn.review_async', { outcome: event.outcome, issues: event.issues, ms: event.ms });
    } else if (turn && event.type === 'turn_end') {
      running.delete(projectId);
      track('turn.done', turnDoneProps(turn, event.finishReason, now()));
      if (turn.issues.size > 0) void reportTurnIssues(turn, projectId);
    } else if (turn) foldTurnEvent(turn, event);
  };
}
