import type { StartState } from '../../shared/bridge/start-state.ts';
import type { ChatHooks } from '../agent/chat/hooks.ts';
import { readLocalModelKeys } from '../agent/chat/local-model-keys.ts';
import { RunningTurns } from '../agent/chat/running-turns.ts';
import { makeCloudApps } from '../cloud/apps/ensure-cloud-app.ts';
import { defaultModelId } from '../models/catalogue.ts';
import { chooseServiceHosts } from '../settings/service-hosts.ts';
import { offerAccount, openAccount } from './rooms/account.ts';
import { offerApplication } from './rooms/application.ts';
import { offerCloud } from './rooms/cloud.ts';
import { offerAgent } from './rooms/products/agent.ts';
import { offerDocumentTools } from './rooms/products/documents.ts';
import { followModels, loadModels } from './rooms/products/models.ts';
import { offerPreviews } from './rooms/products/previews.ts';
import { offerProjects, openProjects } from './rooms/products/projects.ts';
import { offerRepositories } from './rooms/products/repositories.ts';
import { offerSync } from './rooms/products/sync.ts';
import { offerTerminal } from './rooms/products/terminal.ts';
import { startCloudTaskPoller } from './rooms/publishing/cloud-tasks.ts';
import { offerPublishing } from './rooms/publishing/publishing.ts';
import { offerRenaming } from './rooms/publishing/rename.ts';
import { offerStoreListings } from './rooms/publishing/store-listings.ts';
import { offerStores } from './rooms/publishing/stores.ts';
import { offerWebsites } from './rooms/publishing/websites.ts';
import { startTelemetry } from './rooms/telemetry.ts';
import { findToolchain, prepareStore } from './rooms/toolchain.ts';
import { offerUpdates } from './rooms/updates.ts';
import type { Shell } from './shell.ts';
import { WindowSlot } from './window/window-slot.ts';

export type Services = Awaited<ReturnType<typeof startServices>>;

/** Builds the services in their order and offers their operations. No window exists yet. */
export async function startServices(shell: Shell) {
  chooseServiceHosts(shell.application.packaged);
  const window = new WindowSlot();
  const [toolchain, keys] = await Promise.all([
    findToolchain(shell.application),
    readLocalModelKeys(shell.application.packaged),
    loadModels(shell),
  ]);
  const stored = await openProjects(
    shell,
    toolchain,
    defaultModelId,
    (): string | undefined => account.session.state().user?.id,
  );
  const account = await openAccount(shell, window, keys);
  const opened = { ...stored, ...makeCloudApps({ ...stored, ...account }) };
  const telemetry = startTelemetry(shell, account.cloud);
  const { registry } = telemetry;
  const house = { ...shell, window, registry };

  prepareStore(house, toolchain);
  const refreshModels = followModels(house, account);
  offerAccount(house, account);
  const turns = new RunningTurns();
  const { previews, startPreview } = offerPreviews(
    house,
    opened,
    toolchain,
    turns,
    (): ChatHooks => agent.hub.hooks,
  );
  const agent = offerAgent(house, { ...account, ...opened, ...telemetry, toolchain, keys, previews, turns });
  offerCloud(house, account, opened, refreshModels, agent);
  offerRenaming(house, account, opened, agent);
  const websites = offerWebsites(house, { ...account, ...opened, ...telemetry, toolchain }, agent);
  const { sync, cloudProducts } = offerSync(house, { ...account, ...opened, toolchain, previews }, agent);
  offerProjects(house, opened, previews, account.cloud, agent, sync);
  const repositories = offerRepositories(house, { ...account, ...opened, ...websites }, agent);
  const publishing = offerPublishing(
    house,
    { ...account, ...opened, ...telemetry, ...websites, toolchain, repositories },
    agent,
  );
  cloudProducts.repositories = publishing.repositoryProducts;
  const atStores = await offerStores(house, publishing, websites, agent);
  const atCloudTasks = startCloudTaskPoller(house, account, publishing);
  offerStoreListings(house, { ...opened, ...telemetry, previews, startPreview }, agent);
  offerDocumentTools(house, agent);
  offerTerminal(house, opened, turns);
  const { onboarding, theme } = offerApplication(house, account, opened, toolchain);
  const updates = offerUpdates(
    house,
    () =>
      registry.working ||
      turns.anyBusy() ||
      websites.inFlight.any ||
      atStores() ||
      atCloudTasks() ||
      account.session.awaitsBrowser,
  );

  const openLink = async (url: string) => {
    if (await account.session.handleDeepLink(url)) await window.current?.show();
  };
  const startState = async (): Promise<StartState> => {
    const projects = await opened.projects.list();
    return {
      auth: account.session.state(),
      onboarding: await (projects.length > 0 ? onboarding.getForOwner() : onboarding.get()),
      projects,
      running: agent.hub.turns.busyProjects(),
    };
  };
  const projectFolder = async (id: string) => (await opened.projects.get(id))?.dir;
  /** For the scripted runs. */
  const rooms = {
    ...account,
    ...opened,
    registry,
    previews,
    hub: agent.hub,
    publishing: publishing.parts,
  };
  return {
    window,
    registry,
    onboarding,
    theme,
    updates,
    projectsRoot: opened.projects.root,
    projectFolder,
    startState,
    openLink,
    rooms,
  };
}
