import type { AppStoreState } from '../records/publishing/app-store-release.ts';
import { compareVersions } from '../versions.ts';

/** App Privacy is answered during the submission, so it never stands in its way. */
export const submitBlockers = (blockers: readonly string[]): string[] =>
  blockers.filter((field) => field !== 'appPrivacy');

export function rejectedWithNewerBuild(
  state: AppStoreState | undefined,
): { old: string; next: string } | undefined {
  const [old, next] = [state?.versionString, state?.build?.version];
  return state?.stage === 'rejected' && old && next && compareVersions(next, old) > 0
    ? { old, next }
    : undefined;
}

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
