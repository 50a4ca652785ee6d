import type { LocalePreference } from '../../messages/languages.ts';
import type { CloudDeployment } from '../../records/publishing/cloud-app.ts';
import { ipcChannels } from '../channels.ts';
import { apart, event, request } from '../contract.ts';

export interface AppInfo {
  version: string;
  platform: string;
  /** Versions of the desktop shell and of its script runtime. */
  shell: string;
  node: string;
  /** The agent has a model to work with. */
  modelConfigured: boolean;
  cloudUrl: string;
  pnpmBin: string;
  projectsRoot: string;
}

export interface OnboardingFlags {
  welcomed: boolean;
  /** The hints that were shown, by name. */
  hints: Record<string, boolean>;
}

export type ThemePreference = 'light' | 'dark' | 'system';

export interface UpdaterState {
  status: 'idle' | 'checking' | 'available' | 'downloading' | 'downloaded' | 'error';
  /** The running version. */
  current: string;
  /** The newer version, once one is known. */
  version?: string;
  /** Release notes as plain text, one item per line. */
  notes?: string;
  percent?: number;
  error?: string;
  /** What is behind `error`, where that can be told. */
  cause?: 'network' | 'diskFull' | 'writeProtected' | 'server';
  /** Where to download an installer by hand. */
  manualUrl: string;
  /** macOS: updates only work from the Applications folder. */
  needsMove?: boolean;
  cannotAutoInstall?: boolean;
  /** Present while the cloud demands a newer version. */
  forced?: { minVersion: string; note: string | null };
  /** The demanded version can't be reached without the person. */
  forcedStuck?: boolean;
}

export type UpdateCheckResult = 'latest' | 'available' | 'downloading' | 'downloaded' | 'failed';

/** The offline package store, from which a new project installs without the network. */
export type SeedState =
  | { status: 'idle' | 'extracting' | 'ready'; percent: number }
  | { status: 'error'; percent: number; error: string };

export type UsageEventProps = Readonly<Record<string, string | number | boolean | null | undefined>>;

export interface RendererErrorReport {
  message: string;
  stack?: string;
  context?: Record<string, unknown>;
}

export interface FeedbackRequest {
  message: string;
  email?: string;
  /** Tells about the project too, unless false. */
  includeContext?: boolean;
  projectId?: string;
}

export const app = {
  getAppInfo: request(ipcChannels.appInfo).answers<AppInfo>(),
  appBackendDeploy: request(
    ipcChannels.appBackendDeploy,
    (projectId: string) => projectId,
  ).answers<CloudDeployment>(),
  openWechat: request(ipcChannels.openWechat).answers<{ opened: boolean }>(),
  onboardingGet: request(ipcChannels.onboardingGet).answers<OnboardingFlags>(),
  onboardingSet: request(
    ipcChannels.onboardingSet,
    (patch: Partial<OnboardingFlags>) => patch,
  ).answers<OnboardingFlags>(),
  onboardingReset: request(ipcChannels.onboardingReset).answers<OnboardingFlags>(),
  onOnboardingReplay: event<void>(ipcChannels.onboardingReplay),
  /** Only reads the preference when none is given. */
  uiLocale: request(
    ipcChannels.uiLocale,
    (preference?: LocalePreference) => preference,
  ).answers<LocalePreference>(),
  themeSet: request(ipcChannels.themeSet, (theme: ThemePreference, dark: boolean) =>
    apart(theme, dark),
  ).answers<void>(),
  updateState: request(ipcChannels.updateGet).answers<UpdaterState>(),
  onUpdateState: event<UpdaterState>(ipcChannels.updateState),
  updateInstall: request(ipcChannels.updateInstall).answers<void>(),
  updateDownload: request(ipcChannels.updateDownload).answers<void>(),
  updateCheck: request(ipcChannels.updateCheck).answers<UpdateCheckResult>(),
  updateCancel: request(ipcChannels.updateCancel).answers<void>(),
  /** False when the system refused to move the application. */
  updateMoveToApps: request(ipcChannels.updateMoveToApps).answers<boolean>(),
  seedState: request(ipcChannels.seedGet).answers<SeedState>(),
  onSeedState: event<SeedState>(ipcChannels.seedState),
  seedRetry: request(ipcChannels.seedRetry).answers<void>(),
  /** Only names that begin with `ui.` are kept. */
  track: request(ipcChannels.behaviorTrack, (name: string, props?: UsageEventProps) =>
    apart(name, props),
  ).unanswered(),
  behaviorGetEnabled: request(ipcChannels.behaviorGetEnabled).answers<boolean>(),
  behaviorSetEnabled: request(ipcChannels.behaviorSetEnabled, (on: boolean) => on).answers<boolean>(),
  reportError: request(ipcChannels.telemetryError, (report: RendererErrorReport) => report).answers<void>(),
  feedbackSend: request(ipcChannels.feedbackSend, (feedback: FeedbackRequest) => feedback).answers<{
    ok: true;
  }>(),
};
