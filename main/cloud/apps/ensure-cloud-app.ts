import { makeSharedRuns } from '../../../common/waiting/queue.ts';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import type { CloudAppDetail } from '../../../shared/records/publishing/cloud-app.ts';
import { AppError, CloudError } from '../../operations/errors.ts';
import type { ProjectManager } from '../../projects/manager.ts';
import type { ProjectSettings } from '../../projects/records/settings.ts';
import type { CloudClient } from '../client.ts';
import type { NewCloudApp } from '../endpoints/apps.ts';
import { deploySettingsOf } from './deploy-settings.ts';
import { keepInStep, type StepClient } from './keep-in-step.ts';

export interface CloudAppParts {
  cloud: StepClient & Pick<CloudClient, 'getApp' | 'createApp'>;
  projects: Pick<ProjectManager, 'require'>;
  settings: Pick<ProjectSettings, 'read' | 'update'>;
}

export interface BoundApp {
  project: ProjectRecord;
  detail: CloudAppDetail;
}

/** The project's app in the cloud, made when there is none. The slug counts only for a new one. */
export type EnsureCloudApp = (projectId: string, slug?: string, slugAuto?: boolean) => Promise<BoundApp>;

export function makeEnsureCloudApp({ cloud, projects, settings }: CloudAppParts): EnsureCloudApp {
  const shared = makeSharedRuns<BoundApp>();
  return (projectId, slug, slugAuto) =>
    shared(projectId, async () => {
      const project = await projects.require(projectId);
      const { cloudAppId, sharedFrom } = await settings.read(project);
      const found = await findCloudApp(cloud, cloudAppId);
      if (found) return { project, detail: sharedFrom ? found : await keepInStep(cloud, project, found) };
      if (sharedFrom) throw new AppError('share.ownerFirst');
      const { app } = await cloud.createApp(newAppOf(project, slug, slugAuto));
      await settings.update(project, { cloudAppId: app.id });
      return { project, detail: await keepInStep(cloud, project, await cloud.getApp(app.id)) };
    });
}

/** null without an id, and for an app that was deleted in the cloud. */
export async function findCloudApp(
  cloud: Pick<CloudClient, 'getApp'>,
  appId?: string | null,
): Promise<CloudAppDetail | null> {
  try {
    return appId ? await cloud.getApp(appId) : null;
  } catch (error) {
    if (error instanceof CloudError && error.status === 404) return null;
    throw error;
  }
}

function newAppOf(project: ProjectRecord, slug?: string, slugAuto?: boolean): NewCloudApp {
  const deploy = deploySettingsOf(project);
  return {
    name: project.name,
    slug,
    slug_auto: slug && slugAuto ? true : undefined,
    mode: project.mode ?? 'web',
    targets: project.targets ?? ['pc', 'h5'],
    local_project_id: project.id,
    framework: deploy?.framework,
    root_directory: deploy?.root_directory ?? undefined,
  };
}
