import { isFixBranch } from '../../../shared/fix-branch.ts';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import { awaitsPublishFix } from '../../agent/sending/publish-fix.ts';
import type { PublishingParts } from '../board/parts.ts';

/**
 * Back to `main` when nobody has seen to the end of a fix, as after a crash: half of it would go into the next build,
 * and no reviewer has read it. Without a repository to hand it to, a fix is meant to stay in place.
 */
export async function leaveAbandonedFix(
  { git, isBusy }: Pick<PublishingParts, 'git' | 'isBusy'>,
  { id, dir, git: link }: ProjectRecord,
): Promise<void> {
  if (!link || isBusy(id) || awaitsPublishFix(id)) return;
  if (isFixBranch((await git.currentBranch(dir)) ?? '')) await git.checkoutMain(dir);
}
