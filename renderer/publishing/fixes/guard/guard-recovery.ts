import { useEffect, useRef } from 'react';
import type { ChatMessage } from '../../../../shared/records/chat-message.ts';
import type { GuardReport } from '../../../../shared/records/publishing/publish-board.ts';
import { velmora } from '../../../ui/bridge.ts';
import { useLatest } from '../../../ui/hooks/use-latest.ts';
import type { FixTurnResult } from '../fix-result.ts';
import { guardFindings, newestAgentCommit } from '../fix-turn.ts';

type Rows = { rows: readonly { target: string; build?: { created_at: string } }[] } | null | undefined;

/** The decision that was left open; `stale` when a build has been started since. */
export function pendingGuardResult(
  report: GuardReport,
  messages: readonly ChatMessage[],
  board: Rows,
): FixTurnResult | 'stale' | null {
  if (!report.pending || report.violations.length === 0) return null;
  const req = report.pending.item;
  const armedAt = Date.parse(report.pending.at);
  const row = board?.rows.find(({ target }) => `build-${target}` === req.id);
  if (row?.build && Date.parse(row.build.created_at) > armedAt) return 'stale';
  const before = newestAgentCommit(messages.filter(({ createdAt }) => Date.parse(createdAt) <= armedAt));
  return { title: req.title, req, before: before?.id, ...guardFindings(report) };
}

/** Looks once for a decision that was open when the application closed. */
export function useGuardRecovery(
  projectId: string,
  enabled: boolean,
  board: Rows,
  onResult: (fix: FixTurnResult) => void,
): void {
  const latest = useLatest({ board, onResult });
  const hasLooked = useRef(false);
  useEffect(() => {
    if (!enabled || hasLooked.current) return;
    hasLooked.current = true;
    const look = async () => {
      const report = await velmora.publishFixGuard(projectId, true);
      if (!report.pending) return;
      const { messages } = await velmora.chatHistory(projectId, false);
      const result = pendingGuardResult(report, messages, latest.current.board);
      if (result === 'stale') await velmora.publishFixGuardDone(projectId);
      else if (result) latest.current.onResult(result);
    };
    // the record stays, so the next opening of the board looks again
    look().catch(() => {});
  }, [projectId, enabled, latest]);
}
