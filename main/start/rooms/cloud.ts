import { CloudHintStore } from '../../cloud/cloud-hints.ts';
import { registerCloudOperations } from '../../cloud/operations.ts';
import { projectNotFoundError } from '../../operations/errors.ts';
import type { House } from '../shell.ts';
import type { Account } from './account.ts';
import type { followModels } from './models.ts';
import type { OpenedProjects } from './projects.ts';

export function offerCloud(
  { application, desktop, registry }: House,
  account: Account,
  { projects, settings }: OpenedProjects,
  refreshModels: ReturnType<typeof followModels>,
): void {
  registerCloudOperations({
    ...account,
    handle: registry.registerHandler,
    version: application.version,
    hints: new CloudHintStore(application.folders.userData),
    projects: {
      find: (id) => projects.get(id),
      settings: async (id) => {
        const project = await projects.get(id);
        if (!project) throw projectNotFoundError();
        return settings.read(project);
      },
      recentMessages: async () => [],
    },
    refreshModels,
    openUrl: (url) => desktop.openUrl(url),
  });
}
