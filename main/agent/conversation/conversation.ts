import type { ModelMessage } from 'ai';
import { isUsableId } from '../../../shared/as-object.ts';
import type { AssistantMessage, ChatMessage } from '../../../shared/records/chat-message.ts';
import { soundMessage } from './sound-message.ts';

/** A project's chat: what the person sees, and what the model continues from. */
export interface Conversation {
  messages: ChatMessage[];
  history: ModelMessage[];
  /** By reply: the length of the history right after its turn. */
  cursors: Record<string, number>;
  /** By reply: the epoch in which its cursor was set. */
  cursorEpochs: Record<string, number>;
  /** Rises whenever the history is summed up, which makes older cursors meaningless. */
  epoch: number;
}

export const emptyConversation = (epoch = 0): Conversation => ({
  messages: [],
  history: [],
  cursors: {},
  cursorEpochs: {},
  epoch,
});

const isMessage = (message: Partial<ChatMessage> | null) =>
  typeof message?.id === 'string' &&
  typeof message.text === 'string' &&
  typeof message.createdAt === 'string' &&
  ['user', 'assistant', 'system'].includes(message.role ?? '');

export function parseConversation(value: unknown): Conversation {
  const { messages, history, cursors, cursorEpochs, epoch } = (value ?? {}) as Partial<Conversation>;
  if (!Array.isArray(messages) || !Array.isArray(history) || !messages.every(isMessage)) {
    throw new Error('Invalid conversation data');
  }
  return {
    messages: withoutOldRemovals(messages.filter(({ id }) => isUsableId(id)).map(soundMessage)),
    history,
    cursors: cursors ?? {},
    cursorEpochs: cursorEpochs ?? {},
    epoch: typeof epoch === 'number' ? epoch : 0,
  };
}

/** What a rollback has removed is gone for good once something new is said. */
function withoutOldRemovals(messages: ChatMessage[]): ChatMessage[] {
  const lastSaid = messages.findLastIndex(({ role }) => role !== 'system');
  return messages.map((message, at) => {
    if (at > lastSaid || message.role !== 'system' || !message.removed) return message;
    const { removed: _, ...note } = message;
    return note;
  });
}

/** Adds what it doesn't hold yet. */
export function withMessages(conversation: Conversation, ...added: ChatMessage[]): Conversation {
  const { messages } = conversation;
  const missing = added.filter(({ id }) => !messages.some((message) => message.id === id));
  return missing.length > 0 ? { ...conversation, messages: [...messages, ...missing] } : conversation;
}

/** Adds a reply and ties it to the model's history as that stands after it. */
export function withReply(
  conversation: Conversation,
  reply: AssistantMessage,
  { history, epoch }: Pick<Conversation, 'history' | 'epoch'>,
): Conversation {
  return {
    messages: [...conversation.messages, reply],
    history,
    epoch,
    cursors: { ...conversation.cursors, [reply.id]: history.length },
    cursorEpochs: { ...conversation.cursorEpochs, [reply.id]: epoch },
  };
}

/** Where the history stood after this reply; undefined when that can't be told any more. */
export function cursorOf(
  { cursors, cursorEpochs, epoch }: Conversation,
  replyId: string,
): number | undefined {
  const cursor = cursors[replyId];
  return typeof cursor === 'number' && (cursorEpochs[replyId] ?? 0) === epoch ? cursor : undefined;
}
