import { playStore } from '../../../shared/bridge/areas/release/play-store.ts';
import { publish } from '../../../shared/bridge/areas/release/publish.ts';
import type { CloudBuild } from '../../../shared/records/publishing/cloud-app.ts';
import { cutText } from '../../../shared/text/cut-text.ts';
import { AppError, CloudError } from '../../operations/errors.ts';
import { readAndroidPackage, writeAndroidPackage } from '../app-config/app-identity.ts';
import type { PublishingParts } from '../board/parts.ts';
import { buildWithAlignmentCommit } from './alignment-commit.ts';
import { type BuildWish, buildMobile, earlierBuilds, planStoreVersion } from './build-mobile.ts';
import { PreflightError } from './preflight.ts';

/** The cloud builds for the owner only, and would say so when the server has already gone live for it. */
export async function requireOwner(
  { projects, settings }: PublishingParts,
  projectId: string,
): Promise<void> {
  const { sharedFrom } = await settings.read(await projects.require(projectId));
  if (sharedFrom) throw new AppError('err.ownerOnlyDeleteMessage');
}

/** Builds an app that was made here. Refused while the project is being published or built. */
export async function startAppBuild(
  parts: PublishingParts,
  projectId: string,
  wish: BuildWish,
): Promise<CloudBuild> {
  const { git, inFlight, isBusy } = parts;
  await requireOwner(parts, projectId);
  return inFlight.run(projectId, { kind: 'build', profile: wish.profile }, async (tell) => {
    parts.cloudChanged(projectId);
    const { project, detail } = await parts.ensureCloudApp(projectId);
    try {
      const run = (save: () => Promise<void>) => buildMobile(parts, project, detail.app.id, wish, tell, save);
      const build = await buildWithAlignmentCommit(git, project, () => isBusy(projectId), run);
      parts.published(project);
      return build;
    } catch (error) {
      if (error instanceof PreflightError) {
        const told = new Error(`本机试打包没过:${cutText(error.message, 300)}`);
        parts.report(told, { kind: 'preflight', projectId, platform: wish.platform });
      }
      throw error;
    }
  });
}

export function registerAppBuilds(parts: PublishingParts): void {
  const { handle, projects, cloud, appStoreId, cloudAppIdOf, hooks } = parts;

  handle(publish.buildStart, (_page, { projectId, platform, profile, force }) =>
    startAppBuild(parts, projectId, {
      platform: platform === 'ios' ? 'ios' : 'android',
      profile: profile ?? 'preview',
      force: force === true,
    }),
  );

  handle(publish.buildGet, async (_page, { projectId, buildId }) => {
    return (await cloud.getBuild(await appStoreId(projectId), buildId)).build;
  });

  handle(publish.buildList, async (_page, projectId) => {
    const appId = await cloudAppIdOf(projectId);
    try {
      return appId ? (await cloud.listBuilds(appId)).builds : [];
    } catch (error) {
      if (error instanceof CloudError && error.status === 404) return [];
      throw error;
    }
  });

  handle(publish.buildRemove, async (_page, { projectId, buildId }) => {
    const answer = await cloud.removeBuild(await appStoreId(projectId), buildId);
    await hooks.buildRemoved?.(projectId, buildId);
    return answer;
  });

  handle(playStore.storeVersionNext, async (_page, projectId) => {
    const project = await projects.get(projectId);
    if (!project) throw new AppError('cloud.notBound');
    const appId = await cloudAppIdOf(projectId);
    return planStoreVersion(project.dir, appId ? await earlierBuilds(cloud, appId) : []);
  });

  handle(playStore.storePackageGet, async (_page, projectId) => ({
    package: await readAndroidPackage((await projects.require(projectId)).dir),
  }));

  handle(playStore.storePackageSet, async (_page, { projectId, androidPackage }) => {
    const { project, detail } = await parts.ensureCloudApp(projectId);
    const wanted = androidPackage.trim();
    const { app } = await cloud.setAndroidPackage(detail.app.id, wanted);
    const effective = app.android_package_effective ?? app.android_package ?? wanted;
    await writeAndroidPackage(project.dir, effective);
    return { package: effective };
  });
}
