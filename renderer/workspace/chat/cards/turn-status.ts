import type { AssistantMessage } from '../../../../shared/records/chat-message.ts';

export type TurnStatus = 'done' | 'minor' | 'unfinished';

/** The verdict on a turn; none where nothing was checked. */
export function turnStatus(
  { turnOutcome, checks = [], acceptance }: Pick<AssistantMessage, 'turnOutcome' | 'checks' | 'acceptance'>,
  previewErrorCount: number,
): TurnStatus | undefined {
  if (turnOutcome === 'aborted') return undefined;
  if (turnOutcome === 'error') return 'unfinished';
  const untidy = checks.some(({ ok, kind }) => !ok && (kind === 'hygiene' || kind === 'review'));
  if (previewErrorCount > 0 || untidy || acceptance?.status === 'partial') return 'minor';
  return checks.length > 0 || acceptance?.status === 'passed' ? 'done' : undefined;
}
