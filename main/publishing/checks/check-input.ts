import type { Locale } from '../../../shared/messages/languages.ts';
import type { AppStack, PublishPlatform, WebFramework } from '../../../shared/records/product-code.ts';

export type CheckStack = Exclude<AppStack, 'web'> | `web-${WebFramework}`;

/** What a run of the readiness checks is given. */
export interface CheckInput {
  dir: string;
  /** The app's folder inside the project; absent for the project folder itself. */
  appRoot?: string;
  stack: CheckStack;
  targets: readonly PublishPlatform[];
  /** What is recorded for the product. */
  identifiers?: { applicationId?: string; bundleId?: string; privacyPolicyUrl?: string };
  /** What the stores hold. `iosLiveVersion` is `unknown` when the App Store gave no answer. */
  previous?: { applicationId?: string; versionCode?: number; iosLiveVersion?: string };
  /** Names of the variables that are set for it. */
  variables?: readonly string[];
  locale?: Locale;
  /** Accounts are given out by a company or another system, never in the app. */
  accountsManaged?: boolean;
}
