import { publish } from '../../../shared/bridge/areas/release/publish.ts';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import { resolvePublishTarget } from '../publish-target.ts';
import { leaveAbandonedFix } from '../repository/leave-abandoned-fix.ts';
import { writePublishState } from '../state/publish-state.ts';
import { computePublishBoard } from './compute-board.ts';
import type { PublishingParts } from './parts.ts';
import { runCheck } from './run-check.ts';

export function registerBoard(parts: PublishingParts): void {
  const { handle, projects, client, cloudAppIdOf, hooks } = parts;
  const cloudSide = {
    async builds({ id }: ProjectRecord) {
      const appId = await cloudAppIdOf(id);
      return appId ? client.listBuilds(appId) : [];
    },
    async live({ id }: ProjectRecord) {
      const appId = await cloudAppIdOf(id);
      return appId ? client.storeVersions(appId) : null;
    },
  };

  handle(publish.publishBoard, async (_page, projectId) => {
    const { project, source } = await resolvePublishTarget(projects, projectId);
    await leaveAbandonedFix(parts, project).catch((error: unknown) =>
      console.warn(`[publish] ${project.dir} stays on its fix:`, error),
    );
    return {
      ...(await computePublishBoard({ ...parts, ...cloudSide }, project, source)),
      tfAutoUpload: hooks.testflight?.has(projectId) ?? false,
      tfCloudUpload: hooks.testflight?.viaCloud(projectId) ?? false,
    };
  });

  handle(publish.publishCheck, (_page, projectId, reuse) => runCheck(parts, projectId, reuse === true));

  handle(publish.publishSetAccountsManaged, async (_page, { projectId, on }) => {
    const { project } = await resolvePublishTarget(projects, projectId);
    await writePublishState(project, (state) => ({ ...state, accountsManaged: on === true || undefined }));
  });
}
