import type { ClickedPoint, SentForm } from '../../../windows.ts';

/** From the shell's own world in any frame of the main window. */
export type FrameMessage =
  /**
   * `open`: a new window. `leave`: the page itself leads to what its frame can't show. `stay`: either of them, with what
   * can't be handed on.
   */
  | { kind: 'open' | 'leave' | 'stay'; from: string; url: string; form?: SentForm }
  | { kind: 'focus' }
  /** The person, by a click or a key. */
  | { kind: 'acted' }
  | { kind: 'menuKey' }
  | { kind: 'contextMenu'; screenX: number; screenY: number; point: ClickedPoint };
