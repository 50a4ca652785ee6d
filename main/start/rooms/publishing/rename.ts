import type { ChatHooks } from '../../../agent/chat/hooks.ts';
import { type RenameOperations, registerRenameHandlers } from '../../../rename/operations.ts';
import type { House } from '../../shell.ts';
import type { Account } from '../account.ts';
import type { Agent } from '../products/agent.ts';
import type { Products } from '../products/open-projects.ts';

interface RenamingNeeds {
  account: Account;
  products: Products;
  agent: Agent;
}

/** A product gets another name, from the window or from its agent. */
export function offerRenaming(
  { registry, hooks }: House,
  { account: { session, cloud }, products, agent: { hub } }: RenamingNeeds,
) {
  const { projects, settings, cloudAppIdOf, appStoreId, whileNaming } = products;
  const saving: RenameOperations['saving'] = (project, change) =>
    hub.saveOwn(project, 'tova: rename', change);
  const onRename = registerRenameHandlers({
    handle: registry.registerHandler,
    cloud,
    isBusy: hub.turns.isBusy,
    loggedIn: () => session.isLoggedIn(),
    list: () => projects.list(),
    get: (projectId) => projects.require(projectId),
    ...{ cloudAppIdOf, appStoreId, whileNaming },
    rename: (project, name, options) => saving(project, () => projects.rename(project.id, name, options)),
    saving,
    renaming: (project) =>
      settings.update(project, ({ syncHash, syncName }) => ({
        syncName: syncName ?? (syncHash && project.name),
      })),
    renamed: async (record, isTold) => {
      await settings.update(record, { untoldName: isTold ? undefined : true });
      hub.emit(record.id, { type: 'renamed', name: record.name, projectId: record.id });
      hooks.schedule?.(record);
    },
    touched: (project) => hooks.schedule?.(project),
  });
  return { hooks: { onRename } satisfies ChatHooks };
}
