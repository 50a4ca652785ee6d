import type { SettingsEntries } from '../../settings/settings-menu-list.tsx';
import { velmora } from '../../ui/bridge.ts';
import { patch, useStore } from '../../ui/store.ts';
import { application } from '../state/application.ts';
import { openAccountDialog } from '../state/dialogs.ts';
import { session } from '../state/session.ts';

/** The welcome and every hint can show again. */
export function replayOnboarding(): void {
  patch(application, { onboarding: { welcomed: false, hints: {} }, hint: undefined });
}

export const useSettingsEntries = (): SettingsEntries => ({
  dashboardUrl: useStore(session, ({ auth }) => auth?.cloudUrl),
  onSettings: () => openAccountDialog('settings'),
  onFeedback: () => openAccountDialog('feedback'),
  onReplayOnboarding: () => velmora.onboardingReset().then(replayOnboarding),
});
