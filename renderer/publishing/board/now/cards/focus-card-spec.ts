import type { FocusRowKey } from '../../../../release/board/publish-focus.ts';
import type { SignKind } from '../../../../ui/signs/sign-kind.ts';

/** What a button does, always about the shown system and its build; `open` leads to a row of the board. */
export type FocusAct = OwnersAct | FreeAct | 'fix' | 'deploy' | 'check' | { open: FocusRowKey };

/** The cloud does these for the product's owner only. */
const ownersActs = ['build', 'submit', 'register', 'publish', 'update', 'resubmit'] as const;
type OwnersAct = (typeof ownersActs)[number];

/** These change nothing, so they work while the board is busy. */
const freeActs = ['reload', 'checkup', 'copy', 'report'] as const;
type FreeAct = (typeof freeActs)[number];

export function isActHeld(act: FocusAct, board: { canAct: boolean; canRelease: boolean }): boolean {
  if (typeof act === 'object' || freeActs.some((free) => free === act)) return false;
  return !(ownersActs.some((owners) => owners === act) ? board.canRelease : board.canAct);
}

export interface FocusButton {
  label: string;
  act: FocusAct;
  /** A link, beside what is to be done or in its place. */
  quiet?: true;
}

/** The one thing that matters now. */
export interface FocusCardSpec {
  sign: SignKind;
  title: string;
  text?: string;
  /** What the store answered. */
  storeError?: string;
  /** Where testers install it from TestFlight. */
  installLink?: string;
  /** What the person is to do: the filled button. */
  primary?: FocusButton;
  others?: readonly FocusButton[];
  /** What `report` sends. */
  report?: string;
}
