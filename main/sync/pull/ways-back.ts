import type { ChatMessage, Said } from '../../../shared/records/chat-message.ts';
import type { Conversation } from '../../agent/conversation/conversation.ts';
import { newNote, said, saidFiles } from '../../agent/conversation/notes.ts';
import type { MergedWork } from '../../git/saving/merge-own-work.ts';
import { withNote } from '../archive/with-note.ts';
import type { PullPlan } from './journal.ts';

interface Replaced {
  isChatKept: boolean;
  /** Missing when the own changes were only kept. */
  merged?: MergedWork;
}

/** The arriving chat with this computer's own notes, and behind it one that leads back to what the pull has replaced. */
export function withWaysBack(
  arriving: Conversation,
  own: Conversation,
  { unsynced, aside }: PullPlan,
  replaced: Replaced,
): Conversation {
  const kept = withOwnNotes(arriving, own.messages);
  const told = unsynced ? toldOf(unsynced.slice(0, 7), aside, replaced) : [];
  return told.length > 0 ? withNote(kept, { ...newNote(told, { local: true }), sha: unsynced }) : kept;
}

/** Nothing when all changes of this computer have found their place. */
function toldOf(sha: string, path: string, { isChatKept, merged }: Replaced): Said[] {
  const told: Said[] = [];
  const contested = merged?.contested ?? [];
  if (!merged) told.push(said('sync.ownChangesSaved', { sha }));
  else if (contested.length > 0)
    told.push(said('sync.ownChangesContested', { sha, files: saidFiles(contested) }));
  if (isChatKept) told.push(said('sync.ownChatKept', { path }));
  return told;
}

/** Older versions have marked only the ways back, by their commit. */
const isOwnNote = (message: ChatMessage) =>
  message.role === 'system' && Boolean(message.local ?? message.sha);

/**
 * Each stands before the message that followed it. While nobody has written since, it stands at the end: the person may
 * not have seen it yet.
 */
function withOwnNotes(arriving: Conversation, own: readonly ChatMessage[]): Conversation {
  const known = new Set(arriving.messages.map(({ id }) => id));
  const notes = own.flatMap((note, at) => {
    if (!isOwnNote(note) || known.has(note.id)) return [];
    const later = own.slice(at + 1);
    const next = later.find(({ id }) => known.has(id))?.id;
    return next || later.every(({ role }) => role === 'system') ? [{ note, next }] : [];
  });
  const before = (id?: string) => notes.filter(({ next }) => next === id).map(({ note }) => note);
  const messages = arriving.messages.flatMap((message) => [...before(message.id), message]);
  return { ...arriving, messages: [...messages, ...before()] };
}
