import { chat } from '../../../../shared/bridge/areas/chat.ts';
import { playStore } from '../../../../shared/bridge/areas/release/play-store.ts';
import { PublishClient } from '../../../cloud/endpoints/publish-client.ts';
import type { PublishingParts } from '../../../publishing/board/parts.ts';
import { pnpmRunner } from '../../../publishing/builds/preparing/pnpm.ts';
import { registerPublishing } from '../../../publishing/register-publishing.ts';
import { repositoryProducts } from '../../../publishing/staging/repository-products.ts';
import type { House } from '../../shell.ts';
import type { Agent } from '../products/agent.ts';
import type { Repositories } from '../products/repositories.ts';
import { templatesFolder } from '../toolchain.ts';
import type { WebsiteNeeds, Websites } from './websites.ts';

export type Publishing = ReturnType<typeof offerPublishing>;

/** The publish board. Other rooms build on its `parts`, and add to it through their `hooks`. */
export function offerPublishing(
  { application, desktop, window, registry }: House,
  needs: WebsiteNeeds & Websites & { repositories: Repositories },
  { hub, models }: Agent,
) {
  const { projects, settings, git, cloud, session, reporter, inFlight, redeployBackend } = needs;
  const { cloudAppIdOf, appStoreId, cloudAppOf, ensureCloudApp } = needs;
  const parts: PublishingParts = {
    handle: registry.registerHandler,
    projects,
    git,
    settings,
    cloud,
    inFlight,
    redeployBackend,
    client: new PublishClient(cloud),
    runPnpm: pnpmRunner(needs.toolchain),
    hooks: {},
    templateRoot: templatesFolder(application),
    version: application.version,
    dialogs: desktop.dialogs,
    downloads: application.folders.downloads,
    userEmail: () => session.state().user?.email ?? null,
    draftModel: (project) => models.draftModel(project),
    auxModel: () => models.auxModel(),
    isBusy: hub.turns.isBusy,
    ...{ cloudAppIdOf, appStoreId, cloudAppOf, ensureCloudApp },
    webUrl: async ({ id }) => (await cloudAppOf(id))?.app.published_url ?? null,
    ...needs.repositories,
    log: (line) =>
      window.push(chat.onSessionEvent, { projectId: 'new', event: { type: 'scaffold_log', line } }),
    cloudChanged: needs.cloudChanged,
    listingSaved: (save) => window.push(playStore.onListingSaved, save),
    published: needs.published,
    report: (error, context) => reporter.report('desktop-main', error, context),
  };
  const board = registerPublishing(parts);
  return { parts, ...board, repositoryProducts: repositoryProducts({ ...board, cloud, settings }) };
}
