import type { AppStoreState } from '../records/publishing/app-store-release.ts';
import type { AppleAccountLock, CloudSubmission } from '../records/publishing/cloud-app.ts';
import type { PushKeyState } from '../records/publishing/push-key.ts';
import type { PlayCreationTask, ReleaseWorkflow } from '../records/publishing/release-workflow.ts';
import type { StoreAccessEntry, StoreCredential } from '../records/publishing/store-account.ts';
import type { StoreBlock } from '../records/publishing/submission.ts';
import type { BackendStaleness } from './backend-staleness.ts';

/** How a product stands with the stores, as its board needs it. */
export interface PublishExtras {
  subs: CloudSubmission[];
  lock?: AppleAccountLock;
  creds?: StoreCredential[];
  access?: StoreAccessEntry[];
  push?: PushKeyState;
  /** What holds the waiting iPhone submission up. */
  blocked?: StoreBlock;
  /** It was loaded together with a board. */
  loaded: boolean;
  testers?: number;
  invited: number;
  release?: ReleaseWorkflow;
  playTask?: PlayCreationTask['status'];
  /** The iPhone app's way through the App Store, which is read and kept by itself. */
  appStore?: AppStoreState;
  backend?: BackendStaleness;
}

/** Of the parts that are still loading, the first of these is named. */
export const extrasReadingOrder = ['testers', 'release', 'push', 'store', 'app', 'subs'] as const;
export type ExtrasPart = (typeof extrasReadingOrder)[number];
