import type { ChatMessage } from '../../../../../shared/records/chat-message.ts';
import { detectFixRequest } from '../../cards/detected-fix.ts';

const longReply = 400;
const longQuestionLines = 8;

/** Long replies before this index are folded: that of the person's message before their last, or -1. */
export function collapseBefore(messages: readonly ChatMessage[]): number {
  const last = messages.findLastIndex(({ role }) => role === 'user');
  return messages.findLastIndex(({ role }, index) => role === 'user' && index < last);
}

export function isCollapsible({ role, text }: ChatMessage, isOld: boolean): boolean {
  if (role === 'assistant') return isOld && text.length > longReply;
  return role === 'user' && text.split('\n').length > longQuestionLines && !detectFixRequest(text);
}
