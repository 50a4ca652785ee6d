/**
 * An app's way through the App Store as the cloud keeps it, passed on as it came. Where a field is optional the
 * cloud may also send null, so ask for a value rather than for `undefined`.
 */
import type { ReleaseAsset } from './release-workflow.ts';
import type { PrivacyItem, StoreLanguage } from './store-choices.ts';

export interface AppStoreState {
  stage:
    | 'draft'
    | 'preparing'
    | 'failed'
    | 'submitted'
    | 'in_review'
    | 'approved'
    | 'releasing'
    | 'released'
    | 'rejected';
  /** Why the release can't begin. */
  unavailable?: 'no_account' | 'account_locked' | 'no_asc_app' | 'no_build';
  /** What is being filled in, while preparing. */
  step?: 'privacy' | 'appInfo' | 'version' | 'localization' | 'screenshots' | 'review' | 'pricing';
  error?: string;
  ascAppId?: string;
  /** App Store Connect's own word for the state. */
  ascState?: string;
  language: StoreLanguage;
  /** Fields that still stand in the way. */
  blockers: string[];
  /** Newest first. */
  builds: AppStoreBuild[];
  /** The one that gets submitted; `buildPicked` when the person chose it. */
  build?: AppStoreBuild;
  buildPicked: boolean;
  /** A newer build than the one in the store. */
  update?: { version: string };
  liveVersion?: string;
  /** The version under review. */
  versionString?: string;
  submittedAt?: string;
  canWithdraw: boolean;
  withdrawing: boolean;
  /** The platform's own account is used. */
  sharedAccount: boolean;
  isOwner: boolean;
  extras: AppStoreExtras;
  assets: ReleaseAsset[];
  privacy: {
    items: PrivacyItem[];
    collects: boolean;
    /** The person wrote the list themselves. */
    custom: boolean;
    /** Changes with the answers. */
    hash: string;
  };
  privacyDone: boolean;
  /** The platform fills in App Privacy. */
  privacyByRunner?: boolean;
  privacyTask?: { status: string };
}

export interface AppStoreBuild {
  ascBuildId: string;
  version?: string;
  buildNumber?: string;
  at?: string;
}

/** What only the App Store asks for; always saved as a whole. */
export interface AppStoreExtras {
  /** References of uploaded images, in the order shown. */
  screenshots?: string[];
  /** The build picked for this release. */
  releaseBuildId?: string;
  subtitle?: string;
  /** Joined by commas. */
  keywords?: string;
  /** ISO country codes; null stands for everywhere. */
  territories?: string[] | null;
  /** Null stands for what the app's code tells. */
  privacyItems?: PrivacyItem[] | null;
}

export type AppStoreActionName = 'submit' | 'withdraw' | 'release' | 'update';
