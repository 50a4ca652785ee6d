import type { ReviewAttachment } from '../../../../shared/bridge/areas/release/app-store.ts';
import type { AppStoreBuild } from '../../../../shared/records/publishing/app-store-release.ts';

export interface Rejection {
  ascState: 'REJECTED' | 'METADATA_REJECTED' | 'INVALID_BINARY';
  text: string;
  reasons: { section: string; description: string }[];
}

/** `approved` waits for its release; `failed` never reaches a reviewer. */
export type ReviewOutcome = 'released' | 'approved' | 'rejected' | 'failed';

/** One submission for review. Its end is settled when it begins; the clock moves it on. */
export interface StoredReview {
  id: string;
  at: number;
  /** How long it is prepared, and how long it then stays with the reviewers. */
  prepareMs: number;
  reviewMs: number;
  build: AppStoreBuild;
  outcome: ReviewOutcome;
  error?: string;
  rejection?: Rejection;
  /** Each lies ahead while the person's wish is being carried out. */
  withdrawnAt?: number;
  releasedAt?: number;
  /** Work on the next version has begun. */
  followed?: true;
}

/** What App Store Connect would know of an app. */
export interface AppStoreRecord {
  /** Whose account the first upload went to; no team means the hosted one. */
  account?: { teamId?: string };
  /** What a rename left it with. Otherwise, and from the next submission on, it has the listing's title. */
  name?: string;
  /** The newest first. */
  reviews: StoredReview[];
  /** Of the App Privacy answers that were filed. */
  privacyHash?: string;
  /** Of the version that is being worked on. */
  attachments: ReviewAttachment[];
}
