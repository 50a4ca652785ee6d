import type { AppStoreState } from '../../../shared/records/publishing/app-store-release.ts';

type Update = 'ready' | 'sent' | 'failed';

/** Apple knows more stages than these. */
const updateStages: Partial<Record<AppStoreState['stage'], Update>> = {
  draft: 'ready',
  preparing: 'sent',
  submitted: 'sent',
  in_review: 'sent',
  releasing: 'sent',
  failed: 'failed',
};

/** How far a newer version has come, while people still get an earlier one. */
export function updateInAppStore({ stage, update, liveVersion }: AppStoreState): Update | undefined {
  if (stage === 'released') return update && 'ready';
  return liveVersion ? updateStages[stage] : undefined;
}
