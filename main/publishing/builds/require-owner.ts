import { AppError } from '../../operations/errors.ts';
import type { PublishingParts } from '../board/parts.ts';

/** The cloud builds for the owner only, and would say so when the server has already gone live for it. */
export async function requireOwner(
  { projects, settings }: Pick<PublishingParts, 'projects' | 'settings'>,
  projectId: string,
): Promise<void> {
  const { sharedFrom } = await settings.read(await projects.require(projectId));
  if (sharedFrom) throw new AppError('err.ownerOnlyDeleteMessage');
}
