import { hasOwnServer } from '../../../shared/products/products.ts';
import type { StorePlatform } from '../../../shared/records/product-code.ts';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import type { CloudBuild } from '../../../shared/records/publishing/cloud-app.ts';
import { cutText } from '../../../shared/text/cut-text.ts';
import { patchAnalyticsChannel } from '../app-config/analytics-channel.ts';
import { writeAppVersion } from '../app-config/app-identity.ts';
import { buildCommitMessage } from '../board/commit-counts.ts';
import type { PublishingParts } from '../board/parts.ts';
import { refuseWhileBusy } from '../errors.ts';
import { readPublishSource } from '../publish-target.ts';
import { sendProject } from '../send-project.ts';
import { recordBuildCommit, recordBuildName } from '../state/publish-state.ts';
import { nameFor } from '../state/store-names.ts';
import { publishBackend } from '../website/publish-web.ts';
import type { TellProgress } from '../work-in-flight.ts';
import { earlierBuilds, planStoreVersion } from './planned-version.ts';
import { fixDependencies } from './preparing/fix-dependencies.ts';
import { PreflightError, preflightExport } from './preparing/preflight.ts';

interface BuildWish {
  platform: StorePlatform;
  profile: CloudBuild['profile'];
  /** A whole new package, even where an update of the code would reach the installed app. */
  force?: boolean;
  autoSubmit?: 'testflight';
}

/**
 * Builds an app from what stands in its folder, with a cloud app of its own from then on: gets it ready, uploads it,
 * and asks the cloud for a package or an update.
 */
export async function buildApp(
  parts: PublishingParts,
  projectId: string,
  wish: BuildWish,
  tell: TellProgress,
): Promise<CloudBuild> {
  const { cloud, git, isBusy } = parts;
  const { platform, profile, force, autoSubmit } = wish;
  // What the agent has half written would go live with the app's server, and into the package.
  refuseWhileBusy(parts, projectId);
  parts.cloudChanged(projectId);
  const { project, detail } = await parts.ensureCloudApp(projectId);
  const { dir } = project;
  const appId = detail.app.id;
  // A turn that has begun meanwhile saves what it finds.
  if (!isBusy(projectId)) {
    await git
      .commitExternalEdits(dir)
      .catch((error: unknown) => console.warn(`[publish] Outside edits of ${dir} are not saved:`, error));
  }
  let sha: string | null = null;
  /** Before anything slow: a turn that begins meanwhile would take the build's own changes for an edit from outside. */
  const save = async () => {
    sha = isBusy(projectId) ? null : await git.commitAll(dir, buildCommitMessage);
  };

  const isOwn = hasOwnServer(project);
  const builds = isOwn ? await earlierBuilds(cloud, appId) : [];
  if (isOwn) await prepareCode(parts, project, appId, wish, save);
  await save();
  // The server goes first: its address is built into the app.
  const api_url = isOwn ? (await publishBackend(parts, project, appId, tell)).url : undefined;
  const meta = { git_sha: await git.headOid(dir), platform, profile, api_url };
  const source = await readPublishSource(project);
  const { uploadId: upload_id } = await sendProject(parts, project, appId, tell, source?.appRoot ?? '.');

  const message = `澄舟 ${new Date().toLocaleString()}`;
  const auto_submit = platform === 'ios' && profile === 'production' ? autoSubmit : undefined;
  const { build } =
    !force && builds.some((one) => takesUpdates(one, wish))
      ? await cloud.update(appId, { upload_id, meta: { ...meta, message } })
      : await cloud.build(appId, { upload_id, meta: { ...meta, auto_submit } });
  if (source && profile === 'production') await recordBuildName(project, build.id, nameFor(platform, source));
  if (sha) await recordBuildCommit(project, build.id, await git.lastCommit(dir, sha));
  parts.published(project);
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
  const { id: projectId, dir } = project;
  await patchAnalyticsChannel(dir).catch((error: unknown) =>
    console.warn("[publish] The analytics won't tell this package's channel:", error),
  );
  await fixDependencies(runPnpm, dir).finally(save);
  await preflightExport(runPnpm, dir, platform).catch((error: unknown) => {
    if (error instanceof PreflightError) {
      const told = new Error(`本机试打包没过:${cutText(error.message, 300)}`);
      parts.report(told, { kind: 'preflight', projectId, platform });
    }
    throw error;
  });
  if (profile !== 'production') return;
  const { willBump, next } = await planStoreVersion(parts, project, appId, platform);
  if (willBump && next) await writeAppVersion(dir, next);
}
