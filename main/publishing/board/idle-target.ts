import { refuseWhileBusy } from '../errors.ts';
import { type PublishTarget, resolvePublishTarget } from '../publish-target.ts';
import { leaveAbandonedFix } from '../repository/leave-abandoned-fix.ts';
import type { PublishingParts } from './parts.ts';

/** The target of what changes a project's files or its branch. */
export async function resolveIdleTarget(
  parts: Pick<PublishingParts, 'projects' | 'git' | 'isBusy'>,
  projectId: string,
): Promise<PublishTarget> {
  const target = await resolvePublishTarget(parts.projects, projectId);
  await parts.projects.require(projectId);
  refuseWhileBusy(parts, projectId);
  await leaveAbandonedFix(parts, target.project);
  return target;
}
