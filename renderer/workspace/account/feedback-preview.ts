import type { ChatMessage } from '../../../shared/records/chat-message.ts';
import { cutText } from '../../../shared/text/cut-text.ts';

/** What feedback tells about a product: its name and how its last messages begin. */
export function feedbackPreview(
  name: string,
  messages: readonly Pick<ChatMessage, 'role' | 'text'>[],
  speakers: { user: string; assistant: string },
): string {
  const lines = messages.slice(-4).map(({ role, text }) => {
    const speaker = role === 'user' ? speakers.user : speakers.assistant;
    return `${speaker}:${cutText(text.replace(/\s+/g, ' '), 160)}`;
  });
  return [`「${name}」`, ...lines].join('\n');
}
