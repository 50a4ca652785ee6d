import type { CloudBuild } from '../../../shared/records/publishing/cloud-app.ts';
import { cutText } from '../../../shared/text/cut-text.ts';
import { buildCommitMessage } from '../board/commit-counts.ts';
import type { PublishingParts } from '../board/parts.ts';
import { refuseWhileBusy } from '../errors.ts';
import { recordBuildCommit } from '../state/publish-state.ts';
import type { TellProgress } from '../work-in-flight.ts';
import { type BuildWish, buildMobile } from './build-mobile.ts';
import { PreflightError } from './preparing/preflight.ts';

/** Builds an app from what stands in its folder, with a cloud app of its own from then on, and notes that code. */
export async function buildApp(
  parts: PublishingParts,
  projectId: string,
  wish: BuildWish,
  tell: TellProgress,
): Promise<CloudBuild> {
  const { git, isBusy } = parts;
  // What the agent has half written would go live with the app's server, and into the package.
  refuseWhileBusy(parts, projectId);
  parts.cloudChanged(projectId);
  const { project, detail } = await parts.ensureCloudApp(projectId);
  const { dir } = project;
  // A turn that has begun meanwhile saves what it finds.
  if (!isBusy(projectId)) {
    await git
      .commitExternalEdits(dir)
      .catch((error: unknown) => console.warn(`[publish] Outside edits of ${dir} are not saved:`, error));
  }
  let sha: string | null = null;
  const save = async () => {
    sha = isBusy(projectId) ? null : await git.commitAll(dir, buildCommitMessage);
  };
  try {
    const build = await buildMobile(parts, project, detail.app.id, wish, tell, save);
    if (sha) await recordBuildCommit(project, build.id, await git.lastCommit(dir, sha));
    parts.published(project);
    return build;
  } catch (error) {
    if (error instanceof PreflightError) {
      const told = new Error(`本机试打包没过:${cutText(error.message, 300)}`);
      parts.report(told, { kind: 'preflight', projectId, platform: wish.platform });
    }
    throw error;
  }
}
