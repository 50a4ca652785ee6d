import { registerCloudOperations } from '../../cloud/operations.ts';
import { CloudHintStore } from '../../cloud/support/cloud-hints.ts';
import type { House } from '../shell.ts';
import type { Account } from './account.ts';
import type { Agent } from './products/agent.ts';
import type { followModels } from './products/models.ts';
import type { OpenedProjects } from './products/projects.ts';

export function offerCloud(
  { application, desktop, registry }: House,
  account: Account,
  { projects, settings, appStoreId }: OpenedProjects,
  refreshModels: ReturnType<typeof followModels>,
  { hub }: Agent,
): void {
  registerCloudOperations({
    ...account,
    appStoreId,
    handle: registry.registerHandler,
    version: application.version,
    hints: new CloudHintStore(application.folders.userData),
    projects: {
      find: (id) => projects.get(id),
      settings: async (id) => settings.read(await projects.require(id)),
      recentMessages: async (id) => hub.recentMessages(await projects.require(id)),
    },
    refreshModels,
    openUrl: (url) => desktop.openUrl(url),
  });
}
