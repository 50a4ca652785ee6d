import type { ProjectGitLink, ProjectRecord } from '../../../shared/records/project.ts';
import type { CloudApp, CloudAppDetail } from '../../../shared/records/publishing/cloud-app.ts';
import { mainBranch } from '../../git/branches/names.ts';
import { githubSlug } from '../../git/remote/address.ts';
import { messageOf } from '../../operations/errors.ts';
import type { ProjectSettings } from '../../projects/records/settings.ts';
import { readPublishSource } from '../../publishing/publish-target.ts';
import type { CloudClient } from '../client.ts';
import { isNameRefused } from '../endpoints/apps.ts';
import { cloudPublishSource } from './cloud-publish-source.ts';
import { webDeployMeta } from './deploy-settings.ts';

export interface StepParts {
  cloud: Pick<CloudClient, 'setAndroidPackage' | 'patchAppDeploy' | 'setGit' | 'renameApp'>;
  settings: Pick<ProjectSettings, 'read' | 'update'>;
}

/** Tells the cloud app what the project knows better. What fails stays as the cloud had it. */
export async function keepInStep(
  parts: StepParts,
  project: ProjectRecord,
  detail: CloudAppDetail,
): Promise<CloudAppDetail> {
  let { app } = detail;
  for (const [step, failure] of steps) {
    try {
      app = { ...app, ...(await step(parts, project, app)) };
    } catch (error) {
      console.warn(failure, messageOf(error));
    }
  }
  return { ...detail, app };
}

/** Answers the fields that it has changed. */
type Step = (parts: StepParts, project: ProjectRecord, app: CloudApp) => Promise<Partial<CloudApp>>;

const syncAndroidPackage: Step = async ({ cloud }, project, app) => {
  const name = !app.android_package && (await readPublishSource(project))?.identifiers.androidPackage;
  if (!name) return {};
  const { android_package, android_package_effective } = (await cloud.setAndroidPackage(app.id, name)).app;
  return { android_package, android_package_effective };
};

const syncWebDeployRoot: Step = async ({ cloud }, project, app) => {
  const wanted = webDeployMeta(project);
  const isSame =
    wanted?.framework === app.framework && wanted?.root_directory === (app.root_directory ?? null);
  if (!wanted || isSame) return {};
  const { framework, root_directory } = (await cloud.patchAppDeploy(app.id, wanted)).app;
  return { framework, root_directory };
};

const pushPublishSource: Step = async ({ cloud }, project, app) => {
  const source = await cloudPublishSource(project);
  if (!source || JSON.stringify(source) === JSON.stringify(app.publish_source)) return {};
  await cloud.patchAppDeploy(app.id, { publish_source: source });
  return { publish_source: source };
};

/** Publishing with every push ends here: it was switched on for the repository that the project had before. */
const tellRepository: Step = async ({ cloud, settings }, project, app) => {
  if (!(await settings.read(project)).untoldRepository) return {};
  const { git } = project;
  const repo = git ? repositoryName(git, app) : null;
  await cloud.setGit(app.id, { repo, branch: git?.branch ?? mainBranch, auto_publish: false });
  await settings.update(project, { untoldRepository: undefined });
  return { git_repo: repo ?? undefined, git_auto_publish: false };
};

/** `owner/name`, where the cloud knows the repository's host. */
export function repositoryName({ url, managed, cloud }: ProjectGitLink, app: CloudApp): string | null {
  if (!managed) return githubSlug(url);
  return cloud?.appId === app.id ? new URL(url).pathname.slice(1).replace(/\.git$/, '') : null;
}

/**
 * The cloud may have been out of reach. And somebody who shares the product can rename it, but only its owner's computers
 * can tell the cloud.
 */
const tellName: Step = async ({ cloud, settings }, project, app) => {
  if (!(await settings.read(project)).untoldName) return {};
  const asked = project.name === app.name ? undefined : cloud.renameApp(app.id, project.name);
  const refused = await asked?.catch((error: unknown) => {
    if (!isNameRefused(error)) throw error;
    return true;
  });
  await settings.update(project, { untoldName: undefined });
  return refused === true ? {} : { name: project.name };
};

const steps: [Step, string][] = [
  [syncAndroidPackage, '[cloud] 同步包名失败'],
  [syncWebDeployRoot, '[publish] 同步网站子目录失败'],
  [pushPublishSource, '[publish] 同步发布来源失败'],
  [tellRepository, '[git] 同步代码仓库失败'],
  [tellName, '[cloud] 同步产品名失败'],
];
