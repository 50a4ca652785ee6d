import type { CloudBuild } from '../../../shared/records/publishing/cloud-app.ts';
import { cutText } from '../../../shared/text/cut-text.ts';
import { buildCommitMessage } from '../board/commit-counts.ts';
import type { PublishingParts } from '../board/parts.ts';
import { refuseWhileBusy } from '../errors.ts';
import { saveOutsideEdits } from '../save-outside-edits.ts';
import { recordBuildCommit } from '../state/publish-state.ts';
import type { TellProgress } from '../work-in-flight.ts';
import { type BuildWish, buildMobile } from './build-mobile.ts';
import { PreflightError } from './preparing/preflight.ts';

/** Builds an app from what stands in its folder, with a cloud app of its own from then on. */
export async function buildApp(
  parts: PublishingParts,
  projectId: string,
  wish: BuildWish,
  tell: TellProgress,
): Promise<CloudBuild> {
  // What the agent has half written would go live with the app's server, and into the package.
  refuseWhileBusy(parts, projectId);
  parts.cloudChanged(projectId);
  const { project, detail } = await parts.ensureCloudApp(projectId);
  await saveOutsideEdits(parts, project);
  let saved: string | null = null;
  // After each change of the build's own and before anything slow: a turn that begins meanwhile would take the rest
  // for an edit from outside. While the agent works nothing is saved: its turn does that.
  const save = async () => {
    saved = parts.isBusy(projectId) ? null : await parts.git.commitAll(project.dir, buildCommitMessage);
  };
  try {
    const build = await buildMobile(parts, project, detail.app.id, wish, tell, save);
    if (saved) await recordBuildCommit(project, build.id, await parts.git.lastCommit(project.dir, saved));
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
