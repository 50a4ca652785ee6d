import { registerRenameHandlers } from '../../rename/operations.ts';
import type { House } from '../shell.ts';
import type { Account } from './account.ts';
import type { Agent } from './agent.ts';
import type { OpenedProjects } from './projects.ts';

/** A product gets another name, from the window or from its agent. */
export function offerRenaming(
  { registry }: House,
  { session, cloud }: Account,
  { projects, settings, git }: OpenedProjects,
  { hub }: Agent,
): void {
  const isBusy = (projectId: string) => hub.turns.of(projectId) !== undefined;
  hub.hooks.onRename = registerRenameHandlers({
    handle: registry.registerHandler,
    cloud,
    isBusy,
    loggedIn: () => session.isLoggedIn(),
    get: (projectId) => projects.require(projectId),
    cloudAppIdOf: async (project) => (await settings.read(project)).cloudAppId,
    rename: async ({ id, dir, template }, name, options) => {
      const rename = () => projects.rename(id, name, options);
      // A running turn saves the app's new name with its own work.
      if (template !== 'mobile-expo' || isBusy(id)) return rename();
      await git.commitOwnChange(dir, 'tova: rename', rename);
      return projects.require(id);
    },
    renamed: async (record, oldName) => {
      const { syncHash, syncName } = await settings.read(record);
      if (syncHash && !syncName) await settings.update(record, { syncName: oldName });
      hub.emit(record.id, { type: 'renamed', name: record.name, projectId: record.id });
      hub.hooks.schedule?.(record);
    },
    touched: (project) => hub.hooks.schedule?.(project),
  });
}
