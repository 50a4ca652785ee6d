import { registerCloudOperations } from '../../cloud/operations.ts';
import { CloudHintStore } from '../../cloud/support/cloud-hints.ts';
import type { House } from '../shell.ts';
import type { Account } from './account.ts';
import type { Agent } from './products/agent.ts';
import type { followModels } from './products/models.ts';
import type { Products } from './products/open-projects.ts';

interface CloudNeeds {
  account: Account;
  products: Products;
  agent: Agent;
  refreshModels: ReturnType<typeof followModels>;
}

/** What the window asks the cloud directly, such as its models, the person's plan and hints. */
export function offerCloud(
  { application, desktop, registry }: House,
  { account, products, agent, refreshModels }: CloudNeeds,
): void {
  const { projects, settings, appStoreId } = products;
  registerCloudOperations({
    ...account,
    appStoreId,
    handle: registry.registerHandler,
    version: application.version,
    hints: new CloudHintStore(application.folders.userData),
    projects: {
      find: (id) => projects.get(id),
      settings: async (id) => settings.read(await projects.require(id)),
      recentMessages: async (id) => agent.hub.recentMessages(await projects.require(id)),
    },
    refreshModels,
    openUrl: (url) => desktop.openUrl(url),
  });
}
