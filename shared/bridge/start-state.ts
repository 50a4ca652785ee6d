import type { ProjectRecord } from '../records/project.ts';
import type { AuthState } from './areas/account.ts';
import type { OnboardingFlags } from './areas/app.ts';

/** What decides which screen the window begins with. It comes with the page, so that the first one drawn is right. */
export interface StartState {
  auth: AuthState;
  onboarding: OnboardingFlags;
  projects: ProjectRecord[];
  /** The projects at which the agent works. */
  running: string[];
}

/** With a model of their own, people may work without an account. */
export const needsAccount = ({ user, llmRoute }: AuthState): boolean => !user && llmRoute !== 'local';

/** The page's style for as long as nothing is drawn: the ground with its horizon. */
export const firstFrameId = 'first-frame';

/** The page's element that holds it as JSON. */
export const startStateId = 'start-state';
