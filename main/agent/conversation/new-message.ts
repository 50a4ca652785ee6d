import { randomUUID } from 'node:crypto';
import type { ChatMessage } from '../../../shared/records/chat-message.ts';

export const newMessage = <Role extends ChatMessage['role']>(role: Role, text: string) => ({
  id: randomUUID(),
  role,
  text,
  createdAt: new Date().toISOString(),
});
