import type { FocusRowKey } from '../../../../release/board/publish-focus.ts';
import type { SignKind } from '../../../../ui/signs/sign-kind.ts';

export type FocusAct =
  'build' | 'fix' | 'deploy' | 'update' | 'resubmit' | 'publish' | 'report' | 'copy' | { open: FocusRowKey };

export interface FocusButton {
  label: string;
  act: FocusAct;
}

/** The one thing that matters now. */
export interface FocusCardSpec {
  sign: SignKind;
  title: string;
  text?: string;
  primary?: FocusButton;
  second?: FocusButton;
  link?: { label: string; open: FocusRowKey };
  /** What `report` sends. */
  report?: string;
}

/** These change nothing, so they work while the board is busy. */
export const isInstantAct = (act: FocusAct): boolean => typeof act === 'object' || act === 'copy';

/** The cloud does these for the product's owner only. */
export const isOwnersAct = (act: FocusAct): boolean =>
  act === 'build' || act === 'update' || act === 'resubmit' || act === 'publish';
