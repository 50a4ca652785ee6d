import type { Said } from '../../../shared/records/chat-message.ts';
import { listed } from '../../ui/labels/listed.ts';
import type { ProductMessage } from '../state/chat.ts';

const wordsIn = (part: Said = []): string[] =>
  Array.isArray(part) ? part.flatMap(wordsIn) : typeof part === 'string' && part ? [part] : [];

/** The files that have come from the project's repository after a message, as the chat's notes name them. */
export function pulledSince(messages: readonly ProductMessage[], id: string, projectId: string): string {
  const later = messages.slice(messages.findIndex((message) => message.id === id) + 1);
  const pulls = later.flatMap((message) => {
    if (message.role !== 'system' || (message.endpointId ?? projectId) !== projectId) return [];
    const { said } = message;
    return typeof said === 'object' && 'key' in said && said.key === 'git.pulled' ? [said.params ?? {}] : [];
  });
  const named = pulls.flatMap(({ files }) => wordsIn(files));
  const count = pulls.reduce((sum, { n }) => sum + Number(n), 0);
  return listed([...new Set(named)]) + (count > named.length ? ' …' : '');
}
