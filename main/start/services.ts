import { readLocalModelKeys } from '../agent/chat/local-model-keys.ts';
import { RunningTurns } from '../agent/chat/running-turns.ts';
import type { Hooks } from './hooks.ts';
import { offerAccount, openAccount } from './rooms/account.ts';
import { offerApplication } from './rooms/application.ts';
import { offerCloud } from './rooms/cloud.ts';
import { offerAgent } from './rooms/products/agent.ts';
import { offerDocumentTools } from './rooms/products/documents.ts';
import { followModels, loadModels } from './rooms/products/models.ts';
import { openProjects, tieToCloud } from './rooms/products/open-projects.ts';
import { offerPreviews } from './rooms/products/previews.ts';
import { offerProjects } from './rooms/products/projects.ts';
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
import { findToolchain, offerToolchain } from './rooms/toolchain.ts';
import { offerUpdates } from './rooms/updates.ts';
import type { House, Shell } from './shell.ts';
import { WindowSlot } from './window/window-slot.ts';

export type Services = Awaited<ReturnType<typeof startServices>>;

/**
 * Builds all rooms, each from those before it, and offers their operations. What a room needs of a later one it finds
 * among the `hooks`. No window exists yet.
 */
export async function startServices(shell: Shell) {
  const window = new WindowSlot();
  const turns = new RunningTurns();
  const hooks: Hooks = {};

  const [toolchain, keys] = await Promise.all([
    findToolchain(shell),
    readLocalModelKeys(shell.application.packaged),
    loadModels(shell),
  ]);
  const opened = await openProjects(shell, { toolchain });
  const account = await openAccount(shell, { window, keys });
  const products = tieToCloud(opened, { account });
  const telemetry = startTelemetry(shell, { account });
  const { registry } = telemetry;
  const house: House = { ...shell, window, registry, hooks };

  offerToolchain(house, { toolchain });
  offerAccount(house, { account });
  const refreshModels = followModels(house, { account });
  const { previews, startPreview } = offerPreviews(house, { products, toolchain, turns });
  const agent = offerAgent(house, { account, products, telemetry, toolchain, keys, previews, turns });
  const documents = offerDocumentTools(house);
  offerCloud(house, { account, products, agent, refreshModels });
  offerTerminal(house, { products, turns });

  const renaming = offerRenaming(house, { account, products, agent });
  const repositories = offerRepositories(house, { account, products, agent });
  const websites = offerWebsites(house, { account, products, toolchain, agent, repositories });
  const publishing = offerPublishing(house, {
    account,
    products,
    telemetry,
    toolchain,
    agent,
    repositories,
    websites,
  });
  const sync = offerSync(house, { account, products, toolchain, previews, agent, publishing });
  offerProjects(house, { account, products, previews, agent, sync });

  const stores = await offerStores(house, { publishing });
  offerStoreListings(house, { products, telemetry, previews, startPreview, agent });
  const cloudTasks = startCloudTaskPoller(house, { account, publishing });

  Object.assign(hooks, {
    ...agent.hooks,
    ...documents.hooks,
    ...renaming.hooks,
    ...repositories.hooks,
    ...websites.hooks,
    ...sync.hooks,
    ...stores.hooks,
  } satisfies Required<Hooks>);

  const { onboarding, theme } = offerApplication(house, { account, products, toolchain });
  let finishing = false;
  /** For when the person goes: the turns stop, and what was changed last goes to the cloud. */
  const finishWork = async () => {
    finishing = true;
    await turns.stopAll();
    await sync.service.uploadWaiting();
    finishing = false;
  };
  const updates = offerUpdates(house, {
    working: () =>
      finishing ||
      registry.working ||
      turns.anyBusy() ||
      websites.inFlight.any ||
      stores.working() ||
      cloudTasks.working() ||
      account.session.awaitsBrowser,
  });
  return {
    ...{ window, registry, account, products, previews, agent, publishing, onboarding, theme, updates },
    finishWork,
  };
}
