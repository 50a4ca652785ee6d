import type { ChatMessage } from '../../../shared/records/chat-message.ts';
import { type Conversation, withMessages } from '../../agent/conversation/conversation.ts';

/** Once only, also when a pull is finished for the second time. */
export const withNote = (conversation: Conversation, note: ChatMessage): Conversation =>
  conversation.messages.some(({ text }) => text === note.text)
    ? conversation
    : withMessages(conversation, note);
