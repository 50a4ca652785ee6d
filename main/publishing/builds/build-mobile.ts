import { hasOwnServer } from '../../../shared/products/products.ts';
import type { StorePlatform } from '../../../shared/records/product-code.ts';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import type { CloudBuild } from '../../../shared/records/publishing/cloud-app.ts';
import { patchAnalyticsChannel } from '../app-config/analytics-channel.ts';
import { writeAppVersion } from '../app-config/app-identity.ts';
import type { PublishingParts } from '../board/parts.ts';
import { readPublishSource } from '../publish-target.ts';
import { sendProject } from '../send-project.ts';
import { recordBuildName } from '../state/publish-state.ts';
import { nameFor } from '../state/store-names.ts';
import { publishBackend } from '../website/publish-web.ts';
import type { TellProgress } from '../work-in-flight.ts';
import { earlierBuilds, planStoreVersion } from './planned-version.ts';
import { fixDependencies } from './preparing/fix-dependencies.ts';
import { preflightExport } from './preparing/preflight.ts';

export interface BuildWish {
  platform: StorePlatform;
  profile: CloudBuild['profile'];
  /** A whole new package, even where an update of the code would reach the installed app. */
  force?: boolean;
  autoSubmit?: 'testflight';
}

/**
 * Gets an app that was made here ready, uploads it, and asks the cloud for a package or an update. `save` makes a
 * version of what was changed for it.
 */
export async function buildMobile(
  parts: PublishingParts,
  project: ProjectRecord,
  appId: string,
  wish: BuildWish,
  tell: TellProgress,
  save: () => Promise<void>,
): Promise<CloudBuild> {
  const { cloud, git } = parts;
  const { platform, profile, force, autoSubmit } = wish;
  const isOwn = hasOwnServer(project);
  const builds = isOwn ? await earlierBuilds(cloud, appId) : [];
  if (isOwn) await prepareCode(parts, project, appId, wish, save);
  await save();
  // The server goes first: its address is built into the app.
  const api_url = isOwn ? (await publishBackend(parts, project, appId, tell)).url : undefined;

  const meta = { git_sha: await git.headOid(project.dir), platform, profile, api_url };
  const source = await readPublishSource(project);
  const { uploadId: upload_id } = await sendProject(parts, project, appId, tell, source?.appRoot ?? '.');

  const message = `澄舟 ${new Date().toLocaleString()}`;
  const auto_submit = platform === 'ios' && profile === 'production' ? autoSubmit : undefined;
  const { build } =
    !force && builds.some((one) => takesUpdates(one, wish))
      ? await cloud.update(appId, { upload_id, meta: { ...meta, message } })
      : await cloud.build(appId, { upload_id, meta: { ...meta, auto_submit } });
  if (source && profile === 'production') await recordBuildName(project, build.id, nameFor(platform, source));
  return build;
}

const takesUpdates = ({ kind, status, fingerprint, platform, profile }: CloudBuild, wish: BuildWish) =>
  kind === 'build' &&
  status === 'ready' &&
  Boolean(fingerprint) &&
  platform === wish.platform &&
  profile === wish.profile;

async function prepareCode(
  parts: PublishingParts,
  project: ProjectRecord,
  appId: string,
  { platform, profile }: BuildWish,
  save: () => Promise<void>,
): Promise<void> {
  const { runPnpm } = parts;
  const { dir } = project;
  await patchAnalyticsChannel(dir).catch((error: unknown) =>
    console.warn("[publish] The analytics won't tell this package's channel:", error),
  );
  await fixDependencies(runPnpm, dir).finally(save);
  await preflightExport(runPnpm, dir, platform);
  if (profile !== 'production') return;
  const { willBump, next } = await planStoreVersion(parts, project, appId, platform);
  if (willBump && next) await writeAppVersion(dir, next);
}
