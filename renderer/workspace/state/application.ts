import type { AppInfo, OnboardingFlags, SeedState } from '../../../shared/bridge/areas/app.ts';
import { makeStore } from '../../ui/store.ts';
import { startState } from './start-state.ts';

export type HintId = 'tools' | 'preview' | 'rollback' | 'phone' | 'queue' | 'shared' | 'profile';

/** Each of the main process's facts is missing until it has answered. */
export interface ApplicationState {
  appInfo?: AppInfo;
  onboarding?: OnboardingFlags;
  seedStatus?: SeedState;
  /** The coach hint on the screen. */
  hint?: HintId;
}

export const application = makeStore<ApplicationState>({ onboarding: startState.onboarding });
