import type { AppStoreState } from '../../../../shared/records/publishing/app-store-release.ts';

/** What the release panel hands to the view of each step. */
export interface StepProps {
  projectId: string;
  s: AppStoreState;
  /** The host is busy, or the state may be out of date. */
  disabled: boolean;
  /** Never fails. */
  reload(): Promise<AppStoreState | undefined>;
}
