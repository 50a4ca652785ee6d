import type { AppWindow } from '../../desktop/windows.ts';
import { type AppInfo, app } from '../../shared/bridge/areas/app.ts';
import type { RegisterHandler } from '../operations/registry.ts';
import { productLanguages, readLocalePref, saveLocalePref } from './language.ts';
import type { OnboardingStore } from './onboarding.ts';
import type { WindowTheme } from './theme.ts';

export interface SettingsOperations {
  handle: RegisterHandler;
  info(): AppInfo;
  onboarding: OnboardingStore;
  theme: WindowTheme;
  window(): AppWindow | undefined;
}

export function registerSettingsOperations(parts: SettingsOperations): void {
  const { handle, info, onboarding, theme, window } = parts;
  handle(app.getAppInfo, info);
  handle(app.uiLocale, async (_page, preference) => {
    if (!preference) return readLocalePref();
    const saved = await saveLocalePref(preference);
    await window()?.setFrameLanguages(productLanguages());
    return saved;
  });
  handle(app.onboardingGet, () => onboarding.get());
  handle(app.onboardingSet, (_page, patch) => onboarding.set(patch));
  handle(app.onboardingReset, () => onboarding.reset());
  handle(app.themeSet, (_page, choice, dark) => theme.set(window(), choice, dark === true));
}
