import { projects as projectRequests } from '../../../../shared/bridge/areas/projects.ts';
import { publish } from '../../../../shared/bridge/areas/release/publish.ts';
import type { ProjectRecord } from '../../../../shared/records/project.ts';
import { registerOversizeIpc } from '../../../archive/size/operations.ts';
import {
  type DatabaseParts,
  enableDatabase,
  registerDatabaseOperations,
} from '../../../cloud/apps/database.ts';
import { registerCloudAppOperations } from '../../../cloud/apps/operations.ts';
import { type MoreStatus, releaseStatus } from '../../../cloud/apps/release-status.ts';
import { runDbPush } from '../../../projects/running/db-push.ts';
import { registerBackendDeploy, registerWebsiteOperations } from '../../../publishing/website/operations.ts';
import { setPublishTracker } from '../../../publishing/website/publish-web.ts';
import { WorkInFlight } from '../../../publishing/work-in-flight.ts';
import type { ToolchainManager } from '../../../toolchain/toolchain.ts';
import type { House } from '../../shell.ts';
import type { Account } from '../account.ts';
import type { Agent } from '../products/agent.ts';
import type { OpenedProjects } from '../products/projects.ts';
import type { Telemetry } from '../telemetry.ts';

export interface WebsiteNeeds extends Account, OpenedProjects, Telemetry {
  toolchain: ToolchainManager;
}

export type Websites = ReturnType<typeof offerWebsites>;

/** Each project's app in the cloud: its website, domain, variables and database. */
export function offerWebsites(
  { registry, window }: House,
  needs: WebsiteNeeds,
  { hub, cloudStatuses }: Agent,
) {
  const { projects, session, toolchain, tracker } = needs;
  const inFlight = new WorkInFlight({
    push: (event) => window.push(publish.onPublishEvent, event),
    isPristine: (id) => registry.call(projectRequests.projectPristine, id),
  });
  /** What other rooms add: to a website's going live, and to what the agent is told of a release. */
  const afterPublish: ((project: ProjectRecord) => void)[] = [];
  const moreStatus: MoreStatus[] = [];
  const parts = { ...needs, handle: registry.registerHandler };

  const database: DatabaseParts = {
    ...parts,
    isLoggedIn: () => session.isLoggedIn(),
    pushSchema: ({ dir }) => runDbPush(dir, toolchain.pnpmBin, toolchain.env()),
    enabled({ id }) {
      cloudStatuses.invalidate(id);
      hub.emit(id, { type: 'scaffold_log', line: 'database ready' });
    },
  };
  registerCloudAppOperations(parts);
  registerDatabaseOperations(database);
  hub.hooks.onEnableDatabase = (project) => enableDatabase(database, project);
  hub.hooks.onReleaseStatus = (project) => releaseStatus({ ...needs, more: moreStatus }, project);

  const publishing = {
    ...parts,
    inFlight,
    isBusy: hub.turns.isBusy,
    cloudChanged: (id: string) => cloudStatuses.invalidate(id),
    published(project: ProjectRecord) {
      for (const follow of afterPublish) follow(project);
    },
  };
  registerWebsiteOperations(publishing);
  const redeployBackend = registerBackendDeploy(publishing);
  registerOversizeIpc({
    ...parts,
    get: (id) => projects.get(id),
    touched: (one) => hub.hooks.schedule?.(one),
  });
  setPublishTracker(({ status }, { project, backend }) =>
    tracker.track('publish.web', { ok: status === 'ready', backend, mode: project.mode ?? 'web' }),
  );
  const { cloudChanged, published } = publishing;
  return { inFlight, redeployBackend, cloudChanged, published, afterPublish, moreStatus };
}
