import { chat } from '../../../../shared/bridge/areas/chat.ts';
import { playStore } from '../../../../shared/bridge/areas/release/play-store.ts';
import { PublishClient } from '../../../cloud/endpoints/publish-client.ts';
import type { PublishingParts } from '../../../publishing/board/parts.ts';
import { pnpmRunner } from '../../../publishing/builds/preparing/pnpm.ts';
import { registerPublishing } from '../../../publishing/register-publishing.ts';
import type { ToolchainManager } from '../../../toolchain/toolchain.ts';
import type { House } from '../../shell.ts';
import type { Account } from '../account.ts';
import type { Agent } from '../products/agent.ts';
import type { Products } from '../products/open-projects.ts';
import type { Repositories } from '../products/repositories.ts';
import type { Telemetry } from '../telemetry.ts';
import { templatesFolder } from '../toolchain.ts';
import type { Websites } from './websites.ts';

interface PublishingNeeds {
  account: Account;
  products: Products;
  telemetry: Telemetry;
  toolchain: ToolchainManager;
  agent: Agent;
  repositories: Repositories;
  websites: Websites;
}

export type Publishing = ReturnType<typeof offerPublishing>;

/** The publish board. Other rooms build on its `parts`. */
export function offerPublishing(house: House, needs: PublishingNeeds) {
  const { application, desktop, window, registry } = house;
  const { account, products, telemetry, toolchain, agent, repositories, websites } = needs;
  const { session, cloud } = account;
  const { hub, models } = agent;
  const parts: PublishingParts = {
    ...{ ...products, ...repositories, ...websites, cloud },
    hooks: house.hooks,
    handle: registry.registerHandler,
    client: new PublishClient(cloud),
    runPnpm: pnpmRunner(toolchain),
    templateRoot: templatesFolder(application),
    version: application.version,
    dialogs: desktop.dialogs,
    downloads: application.folders.downloads,
    userEmail: () => session.state().user?.email ?? null,
    draftModel: (project) => models.draftModel(project),
    auxModel: () => models.auxModel(),
    isBusy: hub.turns.isBusy,
    webUrl: async ({ id }) => (await products.cloudAppOf(id))?.app.published_url ?? null,
    log: (line) =>
      window.push(chat.onSessionEvent, { projectId: 'new', event: { type: 'scaffold_log', line } }),
    listingSaved: (save) => window.push(playStore.onListingSaved, save),
    report: (error, context) => telemetry.reporter.report('desktop-main', error, context),
  };
  return { parts, ...registerPublishing(parts) };
}
