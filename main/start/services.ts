import { account } from '../../shared/bridge/account.ts';
import { askForAccount } from '../account/ask-for-account.ts';
import { makeFetchAvatar } from '../account/avatar.ts';
import { registerAccountOperations } from '../account/operations.ts';
import { AuthSession } from '../account/session.ts';
import { ModelChoices } from '../agent/model-choices.ts';
import { cloudBaseUrl } from '../cloud/address.ts';
import { createCloudClient } from '../cloud/client.ts';
import { CloudHintStore } from '../cloud/cloud-hints.ts';
import { loadModelCatalog, refreshModelCatalog } from '../cloud/model-catalog.ts';
import { registerCloudOperations } from '../cloud/operations.ts';
import { loadReplayStore } from '../cloud/replay/store.ts';
import { projectNotFoundError } from '../operations/errors.ts';
import { OperationRegistry } from '../operations/registry.ts';
import { OnboardingStore } from '../settings/onboarding.ts';
import { registerThemeOperation, WindowTheme } from '../settings/theme.ts';
import { BehaviorTracker } from '../telemetry/behavior-tracker.ts';
import { ErrorReporter } from '../telemetry/error-reporter.ts';
import { operationObserver, registerTelemetryOperations } from '../telemetry/operations.ts';
import { registerAppOperations } from './app-operations.ts';
import { findToolchain, offerProjects, openProjects, prepareStore } from './project-services.ts';
import type { Shell } from './start-app.ts';
import { WindowSlot } from './window-slot.ts';

export type Services = Awaited<ReturnType<typeof startServices>>;

/** Builds the services in their order and offers their operations. No window exists yet. */
export async function startServices(shell: Shell) {
  const { application, windows, desktop, links } = shell;
  const { version, packaged } = application;
  const { userData } = application.folders;
  const window = new WindowSlot();
  const openUrl = (url: string) => desktop.openUrl(url);

  const models = new ModelChoices();
  const [toolchain] = await Promise.all([findToolchain(application), loadModelCatalog(userData, models)]);
  console.log('[runtime]', toolchain.describe());
  const opened = await openProjects(shell, toolchain, () => models.defaultModelId);

  const session = new AuthSession({
    userData,
    cloudUrl: cloudBaseUrl(),
    hasLocalKey: false,
    secrets: desktop.secrets,
    openUrl,
    confirmAccount: async (email) => {
      await window.current?.show();
      return askForAccount(windows.services.ask, email);
    },
  });
  await session.init();
  const replay = loadReplayStore(packaged);
  if (replay) console.log('[replay] 只读预演:', [...replay.apps.keys()].join(', '));
  const cloud = createCloudClient({ session, version, replay });

  const reporter = new ErrorReporter({
    version,
    packaged,
    shellVersion: () => windows.browserVersion,
    send: (report) => cloud.reportError(report),
  });
  reporter.install();
  const tracker = new BehaviorTracker({ userData, version, send: (batch) => cloud.sendEvents(batch) });
  tracker.start();
  tracker.track('app.open', { packaged });
  application.onQuit('before', () => {
    tracker.persistSync();
    void tracker.flush();
  });

  const registry = new OperationRegistry(operationObserver(tracker, reporter));
  const handle = registry.registerHandler;
  registerTelemetryOperations({ handle, tracker, reporter });
  prepareStore(toolchain, registry, window);

  const refreshModels = () => refreshModelCatalog(userData, () => cloud.models(), models);
  const refreshModelsQuietly = () => {
    if (session.state().llmRoute === 'cloud') refreshModels().catch(() => {});
  };
  refreshModelsQuietly();
  session.onChange((state) => {
    window.push(account.onAuthChanged, state);
    refreshModelsQuietly();
  });
  links.deliverTo(async (url) => {
    if (await session.handleDeepLink(url)) await window.current?.show();
  });

  const onboarding = new OnboardingStore(userData);
  const theme = new WindowTheme(userData);
  registerAccountOperations({ handle, session, cloud, fetchAvatar: makeFetchAvatar() });
  registerCloudOperations({
    handle,
    version,
    session,
    cloud,
    hints: new CloudHintStore(userData),
    projects: {
      find: (id) => opened.projects.get(id),
      settings: async (id) => {
        const project = await opened.projects.get(id);
        if (!project) throw projectNotFoundError();
        return opened.settings.read(project);
      },
      recentMessages: async () => [],
    },
    refreshModels,
    openUrl,
  });
  offerProjects({ shell, toolchain, registry, window, cloud, ...opened });
  registerThemeOperation({ handle, theme, window: () => window.current });
  registerAppOperations({
    handle,
    application,
    session,
    onboarding,
    browserVersion: () => windows.browserVersion,
    pnpmBin: toolchain.pnpmBin,
    projectsRoot: opened.projects.root,
  });
  const missing = registry.missing().length;
  if (!packaged && missing > 0) console.log(`[operations] ${missing} are not built yet`);
  return { window, registry, onboarding, theme, projectsRoot: opened.projects.root };
}
