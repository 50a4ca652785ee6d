import { isBranchOfFix } from '../../../shared/fix-branch.ts';
import type { BoardReport } from '../../../shared/records/publishing/publish-board.ts';

/**
 * The finding that a fix branch is about, and whether its change still has to be sent, has mended it, or has not.
 * Without a repository the checkup reads the change itself.
 */
export function fixBranchState({ source, check }: Pick<BoardReport, 'source' | 'check'>, branch: string) {
  const item = check?.items.find(({ id }) => isBranchOfFix(branch, id));
  const hasWorked = item?.status !== 'fail';
  return { item, state: source.origin === 'repo' ? 'unsent' : hasWorked ? 'mended' : 'left' } as const;
}
