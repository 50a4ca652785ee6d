import { CloudHintStore } from '../../cloud/cloud-hints.ts';
import { registerCloudOperations } from '../../cloud/operations.ts';
import type { House } from '../shell.ts';
import type { Account } from './account.ts';
import type { Agent } from './agent.ts';
import type { followModels } from './models.ts';
import type { OpenedProjects } from './projects.ts';

export function offerCloud(
  { application, desktop, registry }: House,
  account: Account,
  { projects, settings }: OpenedProjects,
  refreshModels: ReturnType<typeof followModels>,
  { hub }: Agent,
): void {
  registerCloudOperations({
    ...account,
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
