import type { ClickedPoint } from '../../../windows.ts';

/** From the shell's own world in any frame of the main window. */
export type FrameMessage =
  /**
   * `open`: a new window. `leave`: the page itself leads to what its frame can't show. `stay`: so does a form.
   */
  | { kind: 'open' | 'leave' | 'stay'; from: string; url: string }
  | { kind: 'focus' }
  /** The person, by a click or a key. */
  | { kind: 'acted' }
  | { kind: 'menuKey' }
  | { kind: 'contextMenu'; screenX: number; screenY: number; point: ClickedPoint };
