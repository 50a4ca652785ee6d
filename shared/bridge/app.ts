import { ipcChannels } from './channels.ts';
import { apart, event, request } from './contract.ts';

export const app = {
  getAppInfo: request(ipcChannels.appInfo).answers<unknown>(),
  appBackendDeploy: request(
    ipcChannels.appBackendDeploy,
    (projectId: unknown) => projectId,
  ).answers<unknown>(),
  openWechat: request(ipcChannels.openWechat).answers<unknown>(),
  onboardingGet: request(ipcChannels.onboardingGet).answers<unknown>(),
  onboardingSet: request(ipcChannels.onboardingSet, (patch: unknown) => patch).answers<unknown>(),
  onboardingReset: request(ipcChannels.onboardingReset).answers<unknown>(),
  onOnboardingReplay: event<unknown>(ipcChannels.onboardingReplay),
  uiLocale: request(ipcChannels.uiLocale, (preference: unknown) => preference).answers<unknown>(),
  themeSet: request(ipcChannels.themeSet, (theme: unknown, dark: unknown) =>
    apart(theme, dark),
  ).answers<unknown>(),
  updateState: request(ipcChannels.updateGet).answers<unknown>(),
  onUpdateState: event<unknown>(ipcChannels.updateState),
  updateInstall: request(ipcChannels.updateInstall).answers<unknown>(),
  updateDownload: request(ipcChannels.updateDownload).answers<unknown>(),
  updateCheck: request(ipcChannels.updateCheck).answers<unknown>(),
  updateCancel: request(ipcChannels.updateCancel).answers<unknown>(),
  updateMoveToApps: request(ipcChannels.updateMoveToApps).answers<unknown>(),
  seedState: request(ipcChannels.seedGet).answers<unknown>(),
  onSeedState: event<unknown>(ipcChannels.seedState),
  seedRetry: request(ipcChannels.seedRetry).answers<unknown>(),
  track: request(ipcChannels.behaviorTrack, (name: unknown, props: unknown) =>
    apart(name, props),
  ).unanswered(),
  behaviorGetEnabled: request(ipcChannels.behaviorGetEnabled).answers<unknown>(),
  behaviorSetEnabled: request(ipcChannels.behaviorSetEnabled, (on: unknown) => on).answers<unknown>(),
  reportError: request(ipcChannels.telemetryError, (report: unknown) => report).answers<unknown>(),
  feedbackSend: request(ipcChannels.feedbackSend, (feedback: unknown) => feedback).answers<unknown>(),
};
