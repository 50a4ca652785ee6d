import { type RenameOperations, registerRenameHandlers } from '../../../rename/operations.ts';
import type { House } from '../../shell.ts';
import type { Account } from '../account.ts';
import type { Agent } from '../products/agent.ts';
import type { OpenedProjects } from '../products/projects.ts';

/** A product gets another name, from the window or from its agent. */
export function offerRenaming(
  { registry }: House,
  { session, cloud }: Account,
  { projects, settings, cloudAppIdOf, appStoreId }: OpenedProjects,
  { hub }: Agent,
): void {
  const saving: RenameOperations['saving'] = (project, change) =>
    hub.saveOwn(project, 'tova: rename', change);
  hub.hooks.onRename = registerRenameHandlers({
    handle: registry.registerHandler,
    cloud,
    isBusy: hub.turns.isBusy,
    loggedIn: () => session.isLoggedIn(),
    list: () => projects.list(),
    get: (projectId) => projects.require(projectId),
    ...{ cloudAppIdOf, appStoreId },
    rename: (project, name, options) => {
      const rename = () => projects.rename(project.id, name, options);
      return project.template === 'mobile-expo' ? saving(project, rename) : rename();
    },
    saving,
    renamed: async (record, oldName) => {
      const { syncHash, syncName } = await settings.read(record);
      if (syncHash && !syncName) await settings.update(record, { syncName: oldName });
      hub.emit(record.id, { type: 'renamed', name: record.name, projectId: record.id });
      hub.hooks.schedule?.(record);
    },
    touched: (project) => hub.hooks.schedule?.(project),
  });
}
