import type { ChatMessage } from '../../../shared/records/chat-message.ts';
import { type Conversation, cursorOf, emptyConversation } from './conversation.ts';

export const opensExchange = (message: ChatMessage) => message.role === 'user' && !message.steer;
const isReply = (message: ChatMessage) => message.role === 'assistant';

/**
 * The conversation without one message of the person and all that answered it. When the model's share of it can't be
 * found, the model forgets everything rather than remember what was deleted.
 */
export function removeExchange(
  conversation: Conversation,
  messageId: string,
): { conversation: Conversation; memoryReset: boolean } {
  const { messages, history, epoch } = conversation;
  const start = messages.findIndex((message) => message.id === messageId && opensExchange(message));
  if (start < 0) throw new Error('MESSAGE_NOT_FOUND');
  const next = messages.findIndex((message, at) => at > start && opensExchange(message));
  const end = next < 0 ? messages.length : next;
  const [before, removed, after] = [
    messages.slice(0, start),
    messages.slice(start, end),
    messages.slice(end),
  ];
  const remaining = [...before, ...after];

  const cursorAfter = (part: ChatMessage[], withoutReply: number | undefined) => {
    const reply = part.findLast(isReply);
    return reply ? cursorOf(conversation, reply.id) : withoutReply;
  };
  const from = cursorAfter(before, 0);
  const to = cursorAfter(removed, from);
  if (from === undefined || to === undefined || to < from || to > history.length) {
    return { conversation: { ...emptyConversation(epoch), messages: remaining }, memoryReset: true };
  }

  const [cursors, cursorEpochs] = [{ ...conversation.cursors }, { ...conversation.cursorEpochs }];
  for (const { id } of removed) {
    delete cursors[id];
    delete cursorEpochs[id];
  }
  for (const { id } of after) {
    const cursor = cursorOf(conversation, id);
    if (cursor !== undefined) cursors[id] = cursor - (to - from);
  }
  const shorter = history.toSpliced(from, to - from);
  return {
    conversation: { messages: remaining, history: shorter, cursors, cursorEpochs, epoch },
    memoryReset: false,
  };
}
