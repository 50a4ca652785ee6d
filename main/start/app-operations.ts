import type { Application } from '../../desktop/application.ts';
import { app } from '../../shared/bridge/app.ts';
import type { AuthSession } from '../account/session.ts';
import type { RegisterHandler } from '../operations/registry.ts';
import { readLocalePref, saveLocalePref } from '../settings/language.ts';
import type { OnboardingStore } from '../settings/onboarding.ts';

export interface AppOperations {
  handle: RegisterHandler;
  application: Application;
  session: AuthSession;
  onboarding: OnboardingStore;
  browserVersion(): string;
  pnpmBin: string;
  projectsRoot: string;
}

/** Facts of the application, its language and which hints were seen. */
export function registerAppOperations(parts: AppOperations): void {
  const { handle, application, session, onboarding } = parts;
  handle(app.getAppInfo, () => ({
    version: application.version,
    platform: process.platform,
    shell: parts.browserVersion(),
    node: process.versions.node,
    modelConfigured: session.hasLocalKey || session.isLoggedIn(),
    cloudUrl: session.cloudUrl,
    pnpmBin: parts.pnpmBin,
    projectsRoot: parts.projectsRoot,
  }));
  handle(app.uiLocale, (_page, preference) => (preference ? saveLocalePref(preference) : readLocalePref()));
  handle(app.onboardingGet, () => onboarding.get());
  handle(app.onboardingSet, (_page, patch) => onboarding.set(patch));
  handle(app.onboardingReset, () => onboarding.reset());
}
