import type { CloudBuild, CloudSubmission, SubmitTrack } from './cloud-app.ts';

/** Whose store account is used: the person's own or one that somebody shares. */
export type StoreAccountChoice = 'own' | 'shared';

/** A submission waits because the store doesn't know the app yet. */
export type StoreBlock = AppStoreBlock | PlayBlock;

interface MissingStoreApp {
  message: string;
  /** The app's package name or bundle id. */
  package: string;
  /** Somebody else registers it. */
  shared: boolean;
  /** They have been told. */
  notified: boolean;
}

export interface AppStoreBlock extends MissingStoreApp {
  code: 'asc_app_missing';
  aab_url: null;
  /** Present when the person can register it from here. */
  asc?: AscAppProposal;
  /** How far the cloud is with registering it. */
  task?: { status: string; error?: string } | null;
}

export interface PlayBlock extends MissingStoreApp {
  code: 'play_app_missing';
  /** The finished package, for uploading it by hand. */
  aab_url: string | null;
}

export interface AscAppProposal {
  /** Names to try, the best first. */
  names: string[];
  sku: string;
  locale: string;
}

export type SubmitResult =
  | { submission: CloudSubmission }
  | { blocked: StoreBlock }
  /** There was no build to submit: this one is on its way and follows by itself. */
  | { building: CloudBuild };

/** What stands between a product and its submission. */
export type PendingSubmission =
  | AwaitedSubmission
  | { buildId: ''; track: SubmitTrack; preparing: true }
  | { buildId: ''; track: SubmitTrack; preparing: false; error: string; forUser: boolean };

/** A build that is submitted as soon as it is ready. */
export interface AwaitedSubmission {
  buildId: string;
  track: SubmitTrack;
  preparing?: undefined;
  blocked?: StoreBlock;
  error?: string;
  /** The error is written for the person. */
  forUser?: boolean;
}
