/** Code that is to become a new website instead of being published as it is. */
export interface MigrateHandoff {
  folder?: string;
  git?: string;
  /** It is only material for one. */
  materials?: boolean;
}

/** What one way to a new product leaves for the other, which it doesn't draw. */
interface Handoff {
  /** A folder. */
  publish?: string;
  migrate?: MigrateHandoff;
}

let slot: Handoff = {};

export function setHandoff(value: Handoff): void {
  slot = value;
}

/** Drawing only looks; the screen drops what it used once it is shown. */
export const peekHandoff = (): Handoff => slot;

export function dropHandoff(used: keyof Handoff): void {
  if (slot[used]) slot = {};
}
