import { fieldOf } from '../../../shared/as-object.ts';
import type { SessionEvent, VerifyStep } from '../../../shared/records/session-event.ts';
import { cutText } from '../../../shared/text/cut-text.ts';
import { friendlyError } from '../../ui/errors/friendly-error.ts';
import { freshTurn, type LiveTurn, type ToolRow } from '../state/live-turn.ts';

const keptReasoning = 600;

/** The turn after one more event. `startedAt` is when its message was sent. */
export function reduceLiveTurn(
  turn: LiveTurn | undefined,
  event: SessionEvent['event'],
  startedAt = Date.now(),
): LiveTurn | undefined {
  if (event.type === 'turn_start') return freshTurn(event.turnId, startedAt);
  return turn && { ...withEvent(turn, event), heardAt: Date.now() };
}

function withEvent(turn: LiveTurn, event: SessionEvent['event']): LiveTurn {
  const rows = turn.tools.length;
  const withRow = (row: ToolRow) => ({ ...turn, tools: [...turn.tools, row] });
  switch (event.type) {
    case 'text':
      return { ...turn, text: turn.text + event.delta };
    case 'reasoning':
      return { ...turn, reasoning: (turn.reasoning + event.delta).slice(-keptReasoning) };
    case 'tool_call':
      return withRow({
        callId: event.callId,
        name: event.name,
        state: 'pending',
        detail: toolDetail(event.input),
      });
    case 'tool_result': {
      const state = event.ok ? 'ok' : 'fail';
      return {
        ...turn,
        tools: turn.tools.map((row) => (row.callId === event.callId ? { ...row, state } : row)),
      };
    }
    case 'screenshot':
      return { ...turn, shots: [...turn.shots, event.dataUrl] };
    case 'compacted':
    case 'escalate':
      return withRow({ callId: `${event.type}-${rows}`, name: event.type, state: 'ok' });
    case 'describing':
      return withRow({ callId: `describe-${event.turnId}`, name: 'look_image', state: 'ok' });
    case 'checking':
      return { ...turn, checks: 'running' };
    case 'verify':
      // After a check that has passed comes the next check, not the model.
      return { ...withRow(verifyToolRow(event, rows)), checks: event.ok ? 'running' : 'failed' };
    case 'error':
      return { ...turn, error: friendlyError(event.message) };
    // Of no concern to the turn that is drawn. There is no default, so the compiler names each new event here.
    case 'turn_start':
    case 'turn_end':
    case 'turn_metrics':
    case 'usage':
    case 'steer':
    case 'review_async':
    case 'preview':
    case 'secrets_saved':
    case 'system_note':
    case 'product_scope':
    case 'renamed':
    case 'languages':
    case 'downloaded':
    case 'only_in_browser':
    case 'apple_bind':
    case 'scaffold_log':
    case 'create_progress':
    case 'restore_progress':
      return turn;
  }
}

const checkNames = {
  verify: 'typecheck',
  acceptance: 'acceptance_check',
  preview: 'preview_check',
  hygiene: 'hygiene_check',
  tests: 'unit_tests',
  review: 'code_review',
};

/** A review that finds something has still done its work, so it never fails. */
function verifyToolRow({ kind, ok }: VerifyStep, index: number): ToolRow {
  const check = kind ?? 'verify';
  return {
    callId: `${check}-${index}`,
    name: checkNames[check],
    state: ok || kind === 'review' ? 'ok' : 'fail',
  };
}

const detailFields = ['path', 'file', 'filePath', 'command', 'cmd', 'url', 'pattern', 'query', 'kit'];

/** What a tool works on, as far as its input says so. */
export function toolDetail(input: unknown): string | undefined {
  const values = detailFields.map((field) => fieldOf(input, field));
  const first = values.find((value) => value !== undefined && value !== null);
  return typeof first === 'string' ? cutText(first, 80) : undefined;
}
