import type { ChatMessage, CheckKind, TurnCheck } from '../../../../shared/records/chat-message.ts';

/** What the last word on a check was, where that is a failure: many turns run only some of the checks. */
export function failedLast(messages: readonly ChatMessage[]): TurnCheck[] {
  const last = new Map<CheckKind, TurnCheck>();
  for (const message of messages) {
    if (message.role !== 'assistant') continue;
    for (const check of message.checks ?? []) {
      // Flows that were held back have not passed.
      const isNoWord = check.kind === 'acceptance' && message.acceptance?.status === 'partial';
      if (!isNoWord) last.set(check.kind, check);
    }
  }
  // A reviewer's remarks are answered, not run again.
  return [...last.values()].filter(({ ok, kind }) => !ok && kind !== 'review');
}
