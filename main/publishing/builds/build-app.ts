import type { CloudBuild } from '../../../shared/records/publishing/cloud-app.ts';
import { cutText } from '../../../shared/text/cut-text.ts';
import type { PublishingParts } from '../board/parts.ts';
import { refuseWhileBusy } from '../errors.ts';
import type { TellProgress } from '../work-in-flight.ts';
import { buildWithAlignmentCommit } from './alignment-commit.ts';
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
  try {
    const run = (save: () => Promise<void>) => buildMobile(parts, project, detail.app.id, wish, tell, save);
    const build = await buildWithAlignmentCommit(parts.git, project, () => parts.isBusy(projectId), run);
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
