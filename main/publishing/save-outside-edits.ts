import type { ProjectRecord } from '../../shared/records/project.ts';
import { messageOf } from '../operations/errors.ts';
import type { PublishingParts } from './board/parts.ts';

/** Before anything goes out. What differs during a turn is the agent's unfinished work, not the person's. */
export async function saveOutsideEdits(
  { git, isBusy }: Pick<PublishingParts, 'git' | 'isBusy'>,
  { id, dir }: ProjectRecord,
): Promise<void> {
  if (isBusy(id)) return;
  await git.commitExternalEdits(dir).catch((error: unknown) => {
    console.warn('[publish] Outside edits go out without being saved:', messageOf(error));
  });
}
