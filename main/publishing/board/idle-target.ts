import type { PublishContext } from '../context.ts';
import { PublishError } from '../errors.ts';
import { type PublishTarget, resolvePublishTarget } from '../publish-target.ts';

/** For what changes a project's files or its branch: never under the agent's hands. */
export async function resolveIdleTarget(
  { projects, isBusy }: Pick<PublishContext, 'projects' | 'isBusy'>,
  projectId: string,
): Promise<PublishTarget> {
  const target = await resolvePublishTarget(projects, projectId);
  if (isBusy(projectId)) throw new PublishError('pubw.err.busy');
  return target;
}
