import type { PromptData } from './prompt-data.ts';

export interface ModelCall {
  prompt: PromptData | null;
  scenario?: string;
  project?: string;
  model: string;
  step: number;
  text: string;
  /** Every message as text, for answers that build on them. A tool's result names its `tool`. */
  history: { role: string; text: string; tool?: string }[];
  /** Where in the history the message stands that is being answered. */
  turnStart: number;
  hasTools: boolean;
}

/** A stretch of text, or a pause in it. */
export type Piece = string | { waitMs: number } | { hold: string };

export interface ModelAnswer {
  reasoning?: Piece | Piece[];
  /** One text is cut into words; a list is sent piece by piece as it stands. */
  text?: Piece | Piece[];
  tools?: { name: string; input: unknown; id?: string }[];
  usage?: { input: number; output: number; cached?: number };
  finish?: 'stop' | 'tool_calls' | 'length' | 'content_filter';
  /** The pause after each piece. */
  pieceMs?: number;
  /** A refusal in place of an answer. */
  error?: { status: number; message?: string; retryAfterSeconds?: number };
  /** How the answer breaks off after its last piece: connection cut, closed in good order, nothing more, or an error line. */
  breaksOff?: 'cut' | 'closed' | 'silent' | { error: string };
}
