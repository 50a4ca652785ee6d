import { createContext, type ReactNode, useContext } from 'react';
import type { StorePlatform } from '../../../shared/records/product-code.ts';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import type { CloudBuild, SubmitTrack } from '../../../shared/records/publishing/cloud-app.ts';
import type { BoardReport, FixRequest } from '../../../shared/records/publishing/publish-board.ts';
import type { OsPublishStatus } from '../../../shared/release/os-status.ts';
import type { LiveExtras } from '../../release/caches/use-publish-extras.ts';
import type { BuildRequest } from '../builds/requests/build-requests.ts';
import type { AskAgent } from './state/fix-problem.ts';
import type { BoardActions, BoardState } from './state/use-board-state.ts';

/** What the workspace gives the board. */
export interface PublishBoardProps {
  project: ProjectRecord;
  /** The chat's wish to build, while it is new. */
  jump?: BuildRequest;
  /** The first and the last thing in the head. */
  chatToggle?: ReactNode;
  switcher?: ReactNode;
  loggedIn: boolean;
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

/** What all parts of a board share, once it has a report. */
export interface ShownBoard extends Pick<PublishBoardProps, 'project' | 'loggedIn' | 'sharedFrom'> {
  board: BoardReport;
  /** How the product stands with the stores. */
  extras: LiveExtras;
  state: BoardState;
  actions: BoardActions;
  /** False while something runs, and while what is shown may be out of date. */
  canAct: boolean;
  /** Never where the product is somebody else's: the cloud builds and submits for its owner only. */
  canRelease: boolean;
  act(action: BoardAction): void;
  /** The chosen system. */
  os: StorePlatform;
  /** How far each system has come, and whose turn it is. */
  statuses: Record<StorePlatform, OsPublishStatus>;
  /** The card that adds the missing system is shown. */
  adding: boolean;
  /** Turns to a system, or to the card that adds it. */
  showSystem(os: StorePlatform, adding?: boolean): void;
  /** The store whose account is being set up. */
  accountSetup?: StorePlatform;
  setAccountSetup(os: StorePlatform | undefined): void;
  /** The checkup was opened where it lies folded. */
  checkupAsked: boolean;
  openCheckup(): void;
}

export const BoardContext = createContext<ShownBoard | undefined>(undefined);

export function useBoard(): ShownBoard {
  const shown = useContext(BoardContext);
  if (!shown) throw new Error('A part of the publish board is drawn outside it');
  return shown;
}
