import { cloud as contract } from '../../../shared/bridge/areas/cloud.ts';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import type { CloudAppDetail } from '../../../shared/records/publishing/cloud-app.ts';
import type { Git } from '../../git/git.ts';
import { AppError, invalidRequestError, messageOf } from '../../operations/errors.ts';
import type { RegisterHandler } from '../../operations/registry.ts';
import type { ProjectManager } from '../../projects/manager.ts';
import type { ProjectSettings } from '../../projects/records/settings.ts';
import { removeEnvKey } from '../../projects/running/env-local.ts';
import { hasDatabaseUrl, serverDir, writeEnvValues } from '../../projects/running/server-env.ts';
import type { CloudClient } from '../client.ts';
import { type CloudApps, unlessGone } from './ensure-cloud-app.ts';

export interface CloudAppOperations extends Pick<CloudApps, 'cloudAppIdOf' | 'ensureCloudApp'> {
  handle: RegisterHandler;
  cloud: CloudClient;
  projects: Pick<ProjectManager, 'require'>;
  settings: Pick<ProjectSettings, 'read'>;
  git: Pick<Git, 'changedSince'>;
}

/** A project's cloud app with its domain and its variables. */
export function registerCloudAppOperations(parts: CloudAppOperations): void {
  const { handle, cloud, projects, cloudAppIdOf, ensureCloudApp } = parts;

  async function publishedAppIdOf(projectId: string): Promise<string> {
    const appId = await cloudAppIdOf(projectId);
    if (!appId) throw new AppError('cloud.domainNeedPublish');
    return appId;
  }

  handle(contract.cloudAppGet, async (_page, projectId) => {
    const appId = await cloudAppIdOf(projectId);
    const detail = appId && (await unlessGone(cloud.getApp(appId)));
    return detail ? withLocalFacts(parts, await projects.require(projectId), detail) : null;
  });
  handle(
    contract.cloudAppBind,
    async (_page, { projectId, slug }) => (await ensureCloudApp(projectId, slug)).detail,
  );

  handle(contract.domainGet, async (_page, projectId) => {
    const appId = await cloudAppIdOf(projectId);
    return appId ? cloud.getDomain(appId) : { domain: null, app: null };
  });
  handle(contract.domainSet, async (_page, { projectId, domain }) =>
    cloud.setDomain(await publishedAppIdOf(projectId), domain),
  );
  handle(contract.domainRemove, async (_page, projectId) =>
    cloud.removeDomain(await publishedAppIdOf(projectId)),
  );

  handle(contract.cloudEnvSet, async (_page, { projectId, vars }) => {
    if (Object.values(vars).some((value) => typeof value !== 'string')) throw invalidRequestError();
    const { project, detail } = await ensureCloudApp(projectId);
    await cloud.setEnv(detail.app.id, vars);
    await writeEnvValues(project, vars);
    return withLocalFacts(parts, project, await cloud.getApp(detail.app.id));
  });

  handle(contract.cloudEnvDelete, async (_page, { projectId, key }) => {
    const { project, detail } = await ensureCloudApp(projectId);
    await cloud.deleteEnv(detail.app.id, key);
    for (const folder of new Set([project.dir, serverDir(project)])) {
      await removeEnvKey(folder, key).catch((error: unknown) => {
        console.warn(`[env] ${key} stays in .env.local:`, messageOf(error));
      });
    }
    return withLocalFacts(parts, project, await cloud.getApp(detail.app.id));
  });
}

/** Adds how the project on this computer stands to what is online. */
export async function withLocalFacts(
  { settings, git }: Pick<CloudAppOperations, 'settings' | 'git'>,
  project: ProjectRecord,
  detail: CloudAppDetail,
): Promise<CloudAppDetail> {
  const live = detail.deployments.find(({ status }) => status === 'ready');
  const commits = [live?.git_sha, (await settings.read(project)).publishedSha];
  const { changed, files } = await git.changedSince(
    project.dir,
    commits,
    live?.finished_at ?? live?.created_at,
  );
  const database = hasDatabaseUrl(project.dir);
  return {
    ...detail,
    local: { database, changed, changedFiles: files.length, changedList: files.slice(0, 50) },
  };
}
