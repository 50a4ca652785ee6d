import { makeStore } from '../../ui/store.ts';

/** A tool call or a check. */
export interface ToolRow {
  callId: string;
  name: string;
  state: 'pending' | 'ok' | 'fail';
  detail?: string;
}

export interface LiveTurn {
  /** Empty while the message is on its way and no event has arrived. */
  turnId: string;
  text: string;
  /** Its last 600 characters. */
  reasoning: string;
  tools: readonly ToolRow[];
  error?: string;
  shots: readonly string[];
  /** When the message was sent, or the turn began that nobody here has sent. */
  startedAt: number;
  /** When the main process was last heard of. */
  heardAt: number;
  /** `failed`: the agent mends what one has found. */
  checks?: 'running' | 'failed';
}

/** The turn that the chat shows running. It changes with every streamed piece: only its own bubble draws all of it. */
export const liveTurn = makeStore<LiveTurn | undefined>(undefined);

export const freshTurn = (turnId: string, startedAt: number): LiveTurn => ({
  turnId,
  text: '',
  reasoning: '',
  tools: [],
  shots: [],
  startedAt,
  heardAt: Date.now(),
});

/** The turn as it is now, while the store waits for the next frame. */
let undrawn: LiveTurn | undefined;

export const latestLiveTurn = (): LiveTurn | undefined => undrawn ?? liveTurn.get();

export function showLiveTurn(turn: LiveTurn | undefined): void {
  undrawn = undefined;
  liveTurn.set(turn);
}

/** For streamed pieces: however many arrive, the screen hears of them once a frame. */
export function showLiveTurnNextFrame(turn: LiveTurn): void {
  if (!undrawn) requestAnimationFrame(() => showLiveTurn(latestLiveTurn()));
  undrawn = turn;
}

/** The turns that are not shown, by their `turnPlace`, so that a look elsewhere loses nothing of an answer. */
export const unseenTurns = new Map<string, LiveTurn | undefined>();
