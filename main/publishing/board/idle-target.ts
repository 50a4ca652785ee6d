import { PublishError } from '../errors.ts';
import { type PublishTarget, resolvePublishTarget } from '../publish-target.ts';
import { leaveAbandonedFix } from '../repository/leave-abandoned-fix.ts';
import type { PublishingParts } from './parts.ts';

/** For what changes a project's files or its branch: never under the agent's hands. */
export async function resolveIdleTarget(
  parts: Pick<PublishingParts, 'projects' | 'git' | 'isBusy'>,
  projectId: string,
): Promise<PublishTarget> {
  const target = await resolvePublishTarget(parts.projects, projectId);
  await parts.projects.require(projectId);
  if (parts.isBusy(projectId)) throw new PublishError('pubw.err.busy');
  await leaveAbandonedFix(parts, target.project);
  return target;
}
