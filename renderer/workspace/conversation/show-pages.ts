import { patch } from '../../ui/store.ts';
import { type ChatState, chat, type LoadedPage } from '../state/chat.ts';
import { mergeProductMessages } from './merge-messages.ts';
import { firstShown, shownMessages } from './shown-messages.ts';

let requests = 0;

/** Outdates every request for pages that is under way. Answers whether this one is still the newest. */
export function beginChatRequest(marks: Partial<ChatState>): () => boolean {
  const mine = ++requests;
  patch(chat, { loadingEarlier: false, chatLoading: false, ...marks });
  return () => mine === requests;
}

/** Makes these pages the chat; what only this window had added goes. A list opened further up stays open. */
export function showPages(pages: readonly LoadedPage[], fields: Partial<ChatState> = {}): void {
  const before = chat.get();
  const drawn = before.windowStart === undefined ? [] : shownMessages().slice(firstShown());
  const drawnIds = new Set(drawn.map(({ id }) => id));
  const messages = mergeProductMessages(pages);
  const ids = new Set(messages.map(({ id }) => id));
  const messageShots = Object.fromEntries(Object.entries(before.messageShots).filter(([id]) => ids.has(id)));
  const after = { ...before, pages, messages, messageShots };
  const start = shownMessages(after).findIndex(({ id }) => drawnIds.has(id));
  chat.set({ ...after, windowStart: start < 0 ? undefined : start, ...fields });
}
