import type { ProjectRecord } from '../../../shared/records/project.ts';
import type { CloudApp, CloudAppDetail } from '../../../shared/records/publishing/cloud-app.ts';
import { messageOf } from '../../operations/errors.ts';
import { readPublishSource } from '../../publishing/publish-target.ts';
import type { CloudClient } from '../client.ts';
import { cloudPublishSource } from './cloud-publish-source.ts';
import { webDeployMeta } from './deploy-settings.ts';

export type StepClient = Pick<CloudClient, 'setAndroidPackage' | 'patchAppDeploy'>;

/** Tells the cloud app what the project knows better. What fails stays as the cloud had it. */
export async function keepInStep(
  cloud: StepClient,
  project: ProjectRecord,
  detail: CloudAppDetail,
): Promise<CloudAppDetail> {
  let { app } = detail;
  for (const [step, failure] of steps) {
    try {
      app = { ...app, ...(await step(cloud, project, app)) };
    } catch (error) {
      console.warn(failure, messageOf(error));
    }
  }
  return { ...detail, app };
}

/** Answers the fields that it has changed. */
type Step = (cloud: StepClient, project: ProjectRecord, app: CloudApp) => Promise<Partial<CloudApp>>;

const syncAndroidPackage: Step = async (cloud, project, app) => {
  const name = !app.android_package && (await readPublishSource(project))?.identifiers.androidPackage;
  if (!name) return {};
  const { android_package, android_package_effective } = (await cloud.setAndroidPackage(app.id, name)).app;
  return { android_package, android_package_effective };
};

const syncWebDeployRoot: Step = async (cloud, project, app) => {
  const wanted = webDeployMeta(project);
  const isSame =
    wanted?.framework === app.framework && wanted?.root_directory === (app.root_directory ?? null);
  if (!wanted || isSame) return {};
  const { framework, root_directory } = (await cloud.patchAppDeploy(app.id, wanted)).app;
  return { framework, root_directory };
};

const pushPublishSource: Step = async (cloud, project, app) => {
  const source = await cloudPublishSource(project);
  if (!source || JSON.stringify(source) === JSON.stringify(app.publish_source)) return {};
  await cloud.patchAppDeploy(app.id, { publish_source: source });
  return { publish_source: source };
};

const steps: [Step, string][] = [
  [syncAndroidPackage, '[cloud] 同步包名失败'],
  [syncWebDeployRoot, '[publish] 同步网站子目录失败'],
  [pushPublishSource, '[publish] 同步发布来源失败'],
];
