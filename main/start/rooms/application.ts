import { app } from '../../../shared/bridge/areas/app.ts';
import { productLanguages, readLocalePref, saveLocalePref } from '../../settings/language.ts';
import { OnboardingStore } from '../../settings/onboarding.ts';
import { registerThemeOperation, WindowTheme } from '../../settings/theme.ts';
import type { ToolchainManager } from '../../toolchain/toolchain.ts';
import type { House } from '../shell.ts';
import type { Account } from './account.ts';
import type { Products } from './products/open-projects.ts';

interface ApplicationNeeds {
  account: Account;
  products: Products;
  toolchain: ToolchainManager;
}

/** Facts of the application, its language, its theme and which hints were seen. */
export function offerApplication(
  { application, windows, window, registry }: House,
  { account: { session }, products: { projects }, toolchain }: ApplicationNeeds,
) {
  const handle = registry.registerHandler;
  const onboarding = new OnboardingStore(application.folders.userData);
  const theme = new WindowTheme(application.folders.userData);
  handle(app.getAppInfo, () => ({
    version: application.version,
    platform: process.platform,
    shell: windows.browserVersion,
    node: process.versions.node,
    modelConfigured: session.hasLocalKey || session.isLoggedIn(),
    cloudUrl: session.cloudUrl,
    pnpmBin: toolchain.pnpmBin,
    projectsRoot: projects.root,
  }));
  handle(app.uiLocale, async (_page, preference) => {
    if (!preference) return readLocalePref();
    const saved = await saveLocalePref(preference);
    await window.current?.setFrameLanguages(productLanguages());
    return saved;
  });
  handle(app.onboardingGet, () => onboarding.get());
  handle(app.onboardingSet, (_page, patch) => onboarding.set(patch));
  handle(app.onboardingReset, () => onboarding.reset());
  registerThemeOperation({ handle, theme, window: () => window.current });
  return { onboarding, theme };
}
