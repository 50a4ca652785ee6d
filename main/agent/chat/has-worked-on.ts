import type { ProjectRecord } from '../../../shared/records/project.ts';
import type { Git } from '../../git/git.ts';
import { isBeingAgreed, readBrief } from '../brief.ts';
import type { ConversationStore } from '../conversation/store.ts';
import { hasWritten } from '../turn/plans.ts';
import { isRestoreCommit, isTurnCommit } from './commit-message.ts';

export interface WorkParts {
  conversations: Pick<ConversationStore, 'read'>;
  git: Pick<Git, 'recentCommits'>;
}

/** Enough to find a turn behind whatever was saved without one. */
const searchedCommits = 1000;

/** The agent has made something of the project, here or where it came from. Clearing the chat changes nothing of that. */
export async function hasWorkedOn(
  { conversations, git }: WorkParts,
  { dir }: Pick<ProjectRecord, 'dir'>,
): Promise<boolean> {
  const { messages } = await conversations.read(dir);
  // Every reply names a version, also one that only asks what the product is to be.
  const saved = messages.filter((message) => message.role === 'assistant').filter(({ sha }) => sha);
  if (isBeingAgreed(await readBrief(dir))) return saved.some(({ tools = [] }) => hasWritten(tools));
  if (saved.length > 0) return true;
  const commits = await git.recentCommits(dir, 'HEAD', searchedCommits);
  return commits.some((commit) => isTurnCommit(commit) || isRestoreCommit(commit));
}
