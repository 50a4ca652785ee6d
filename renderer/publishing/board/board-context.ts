import type { ReactNode } from 'react';
import type { StorePlatform } from '../../../shared/records/product-code.ts';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import type { CloudBuild, SubmitTrack } from '../../../shared/records/publishing/cloud-app.ts';
import type { BoardReport, FixRequest } from '../../../shared/records/publishing/publish-board.ts';
import type { LiveExtras } from '../../release/caches/use-publish-extras.ts';
import type { BuildRequest } from '../requests/build-requests.ts';
import type { AskAgent } from './state/fix-problem.ts';
import type { BoardState } from './state/use-board-state.ts';

/** What the workspace gives the board. */
export interface PublishBoardProps {
  project: ProjectRecord;
  /** The chat's wish to build, while it is new. */
  jump?: BuildRequest;
  /** The first and the last thing in the head. */
  chatToggle?: ReactNode;
  switcher?: ReactNode;
  loggedIn: boolean;
  cloudUrl?: string;
  /** The owner's name, on a copy of somebody else's project: only they can build and submit. */
  sharedFrom?: string;
  chatBusy: boolean;
  onLogin(): void;
  /** Opens the dialog in which its website goes live. */
  onGoLive(): void;
  onAsk: AskAgent;
}

export type BoardAction =
  | { kind: 'fix'; req: FixRequest }
  | { kind: 'build'; target: StorePlatform }
  | { kind: 'submit'; build: CloudBuild; track?: SubmitTrack }
  | { kind: 'web' };

interface PlatformChoice {
  value: StorePlatform;
  /** The product is built for both. */
  multi: boolean;
  set(os: StorePlatform): void;
}

/** What the board hands to each of its parts, as `c`, once it has a report. */
export interface BoardContext {
  props: PublishBoardProps;
  board: BoardReport;
  b: BoardState;
  x: LiveExtras;
  platform: PlatformChoice;
  /** Something runs, or what is shown may be out of date. */
  disabled: boolean;
  /** The same, and always where the product is somebody else's: the cloud builds and submits for its owner only. */
  releaseDisabled: boolean;
  act(action: BoardAction): void;
  /** Reads board and extras again. */
  reload(): void;
  /** An empty version goes back to the one in the code. */
  saveVersion(version: string): Promise<void>;
  /** The card that adds the missing system is shown. */
  adding: boolean;
  setAdding(adding: boolean): void;
  /** The store whose account is being set up. */
  acct?: StorePlatform;
  setAcct(os: StorePlatform | undefined): void;
  /** Opens Google Play's release steps; `andInline` while they are shown. */
  onStore(): void;
  /** How often they were asked for. */
  storeAsked: number;
  andInline: boolean;
  /** Opens the checkup where it lies folded; `checkupAsked` from then on. */
  onCheckup(): void;
  checkupAsked: boolean;
}

/** The bodies of the focus list's rows, and the fix that waits at its top. */
export interface BoardSlots {
  flow: ReactNode;
  webFlow: ReactNode;
  release: ReactNode;
  settings: ReactNode;
  fixTop?: ReactNode;
}
