import type { Conversation } from '../../agent/conversation/conversation.ts';
import { newMessage } from '../../agent/conversation/new-message.ts';
import { appText } from '../../settings/language.ts';
import { withNote } from '../archive/with-note.ts';
import type { PullPlan } from './journal.ts';

/**
 * The arriving chat, and behind it the notes that lead back to what pulls have replaced on this computer. That of an
 * earlier pull stays while nobody has written here since: the person may not have seen it yet.
 */
export function withWaysBack(
  arriving: Conversation,
  own: Conversation,
  { unsynced, aside }: PullPlan,
  isChatKept: boolean,
): Conversation {
  const unanswered = own.messages
    .slice(own.messages.findLastIndex(({ role }) => role !== 'system') + 1)
    .filter((note) => note.role === 'system' && note.sha);
  if (!unsynced) return unanswered.reduce(withNote, arriving);
  const told = appText('sync.ownChangesSaved', { sha: unsynced.slice(0, 7) });
  const note = newMessage('system', isChatKept ? told + appText('sync.ownChatKept', { path: aside }) : told);
  return [...unanswered, { ...note, sha: unsynced }].reduce(withNote, arriving);
}
