import type { SubmitTrack } from '../../../../shared/records/publishing/cloud-app.ts';
import type {
  ProductionAccessState,
  ReleaseTask,
} from '../../../../shared/records/publishing/release-workflow.ts';
import type { StoreLanguage } from '../../../../shared/records/publishing/store-choices.ts';

export type TaskKind = 'creation' | 'testers' | 'setup' | 'review' | 'prod_access' | 'grant_app';

/** A piece of work in the Play Console. The clock moves a hosted one on, the application's reports a local one. */
export interface StoredTask {
  id: string;
  kind: TaskKind;
  at: number;
  takesMs: number;
  /** Done by the application, in the person's own account. */
  local: boolean;
  /** Lies ahead while the hosted account's holder is about to agree; absent while somebody has to. */
  confirmedAt?: number;
  /** How a hosted task will end, and how any has. */
  error?: string;
  endedAt?: number;
  progress?: ReleaseTask['progress'];
}

/** What Google Play would know of an app. */
export interface PlayRecord {
  /** The newest of each kind. */
  tasks: Partial<Record<TaskKind, StoredTask>>;
  creation?: { package: string; track: SubmitTrack; locale: StoreLanguage; buildId?: string };
  /** Once the app is registered. */
  appId?: string;
  /** The last push of the listing, and when the one before it ended. */
  push?: { at: number; takesMs: number; error?: string; before?: number };
  listingStale?: boolean;
  testStartedAt?: number;
  setupDone?: boolean;
  productionMarketsApplied?: boolean;
  accessDraft?: ProductionAccessState['draft'];
  /** Lies ahead while the application for it is in review. */
  productionAccessAt?: number;
}
