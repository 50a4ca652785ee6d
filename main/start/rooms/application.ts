import { OnboardingStore } from '../../settings/onboarding.ts';
import { registerSettingsOperations } from '../../settings/operations.ts';
import { WindowTheme } from '../../settings/theme.ts';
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
  const onboarding = new OnboardingStore(application.folders.userData);
  const theme = new WindowTheme(application.folders.userData);
  registerSettingsOperations({
    ...{ handle: registry.registerHandler, onboarding, theme },
    window: () => window.current,
    info: () => ({
      version: application.version,
      platform: process.platform,
      shell: windows.browserVersion,
      node: process.versions.node,
      modelConfigured: session.hasLocalKey || session.isLoggedIn(),
      cloudUrl: session.cloudUrl,
      pnpmBin: toolchain.pnpmBin,
      projectsRoot: projects.root,
    }),
  });
  return { onboarding, theme };
}
