import { isInScope } from '../../../shared/products/products.ts';
import type { ChatMessage } from '../../../shared/records/chat-message.ts';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import type { LoadedPage, ProductMessage } from '../state/chat.ts';

type Page = Pick<LoadedPage, 'projectId' | 'messages'>;

const inTextOrder = (one: string, other: string) => (one < other ? -1 : one > other ? 1 : 0);
const productTurnOf = (message: ChatMessage) =>
  message.role === 'system' ? undefined : message.productTurnId;

/** A stored message stays the same object through every merge, so its row is not drawn again. */
const tagged = new WeakMap<ChatMessage, ProductMessage>();

function withEndpoint(message: ChatMessage, endpointId: string): ProductMessage {
  const made = tagged.get(message) ?? { ...message, endpointId };
  tagged.set(message, made);
  return made;
}

/** The conversations of a product's endpoints as one, by time; a message that went to several is listed once. */
export function mergeProductMessages(pages: readonly Page[]): ProductMessage[] {
  const listed = new Set<string>();
  return pages
    .flatMap(({ projectId, messages }) => messages.map((message) => withEndpoint(message, projectId)))
    .sort((one, other) => inTextOrder(one.createdAt, other.createdAt) || inTextOrder(one.id, other.id))
    .filter((message) => {
      if (message.role !== 'user' || !message.productTurnId || message.steer) return true;
      return !listed.has(message.productTurnId) && listed.add(message.productTurnId);
    });
}

/** What one endpoint shows of its product's chat. */
export function filterEndpointMessages(
  messages: readonly ProductMessage[],
  endpoints: readonly ProjectRecord[],
  selected: ProjectRecord | undefined,
  pages: readonly Page[],
): readonly ProductMessage[] {
  if (!selected || endpoints.length <= 1) return messages;
  const ownTurns = new Set(pages.find((page) => page.projectId === selected.id)?.messages.map(productTurnOf));
  return messages.filter((message) => {
    if (message.endpointId === selected.id) return true;
    if (message.role === 'user' && message.productTurnId && ownTurns.has(message.productTurnId)) return true;
    if (message.endpointId) return false;
    const scope = message.role === 'system' ? undefined : message.changeScope;
    return !scope || isInScope(scope, selected);
  });
}
