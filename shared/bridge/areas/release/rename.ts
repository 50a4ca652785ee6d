import { renameChannels } from '../../channels.ts';
import { request } from '../../contract.ts';

export interface RenameRequest {
  projectId: string;
  /** The names it had, in the stores and here. */
  from: string[];
  /** The new name in the stores, and the short one under the icon. */
  store: string;
  short: string;
  /** The store texts to change. */
  changes?: TextChange[];
}

export interface TextChange {
  /** A field of the listing, or `beta:` and a language for TestFlight's notes. */
  key: string;
  before: string;
  after: string;
}

/** What a new name would touch outside this computer. */
export interface RenamePlan {
  apple: {
    name?: string;
    /** When the App Store takes it: at once, with the next version, never for want of an app, or not known. */
    state: 'now' | 'next' | 'none' | 'unknown';
  };
  store: string;
  product: string;
  /** The app is in Google Play. */
  play: boolean;
  changes: TextChange[];
  /** Images and the subscription's title may show the old name. */
  graphic: boolean;
  androidShots: boolean;
  billing: boolean;
  /** Fields that would become too long. */
  tooLong: string[];
  blocked?: 'creating' | 'withdrawing' | 'preparing' | 'review' | 'waiting' | 'uploading';
  canWithdraw?: boolean;
}

export type RenameStepName = 'apple' | 'texts' | 'play' | 'privacy';

export interface RenameStepResult {
  skipped?: boolean;
  failed?: string[];
  /** Languages that keep a name of their own. */
  left?: string[];
  tooLong?: string[];
  /** Saved for the next version. */
  later?: boolean;
}

export interface RenameCodeScan {
  edits: RenameEdit[];
  /** Files to change by hand. */
  manual: string[];
  /** The name under the icon now. */
  current: string | null;
}

export interface RenameEdit {
  file: string;
  /** The name under the icon, a permission's reason, the app's title, or the title of the server's page. */
  what: 'desk' | 'permission' | 'title' | 'server';
  before: string;
  after: string;
}

export const rename = {
  renamePlan: request(renameChannels.plan, (asked: RenameRequest) => asked).answers<RenamePlan>(),
  renameStep: request(renameChannels.step, (asked: RenameRequest, step: RenameStepName) => ({
    ...asked,
    step,
  })).answers<RenameStepResult>(),
  /** What `renameApply` would write. */
  renameCode: request(renameChannels.code, (asked: RenameRequest) => asked).answers<RenameCodeScan>(),
  renameApply: request(renameChannels.apply, (asked: RenameRequest) => asked).answers<RenameCodeScan>(),
  /** Answers the agent's notes that could not be changed. */
  renameMemory: request(renameChannels.memory, (asked: RenameRequest) => asked).answers<
    ('brief.json' | 'decisions.md')[]
  >(),
  /** Whether another app in the App Store has the name. */
  renameTaken: request(renameChannels.taken, (name: string, ownId?: string) => ({
    name,
    ownId,
  })).answers<'taken' | 'free' | 'unknown'>(),
};
