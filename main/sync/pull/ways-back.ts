import type { Conversation } from '../../agent/conversation/conversation.ts';
import { newMessage } from '../../agent/conversation/new-message.ts';
import type { MergedWork } from '../../git/saving/merge-own-work.ts';
import { someOf } from '../../projects/import/left-out.ts';
import { appText } from '../../settings/language.ts';
import { withNote } from '../archive/with-note.ts';
import type { PullPlan } from './journal.ts';

interface Replaced {
  isChatKept: boolean;
  /** Missing when the own changes were only kept. */
  merged?: MergedWork;
}

/**
 * The arriving chat, and behind it the notes that lead back to what pulls have replaced on this computer. That of an
 * earlier pull stays while nobody has written here since: the person may not have seen it yet.
 */
export function withWaysBack(
  arriving: Conversation,
  own: Conversation,
  plan: PullPlan,
  replaced: Replaced,
): Conversation {
  const unanswered = own.messages
    .slice(own.messages.findLastIndex(({ role }) => role !== 'system') + 1)
    .filter((note) => note.role === 'system' && note.sha);
  const told = plan.unsynced && toldOf(plan.unsynced.slice(0, 7), plan.aside, replaced);
  const note = told ? [{ ...newMessage('system', told), sha: plan.unsynced }] : [];
  return [...unanswered, ...note].reduce(withNote, arriving);
}

/** Nothing when all changes of this computer have found their place. */
function toldOf(sha: string, path: string, { isChatKept, merged }: Replaced): string {
  const contested = merged?.contested ?? [];
  const files = !merged
    ? appText('sync.ownChangesSaved', { sha })
    : contested.length > 0
      ? appText('sync.ownChangesContested', { sha, files: someOf(contested) })
      : '';
  return (files + (isChatKept ? appText('sync.ownChatKept', { path }) : '')).trim();
}
