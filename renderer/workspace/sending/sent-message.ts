import { productIdOf } from '../../../shared/products/products.ts';
import type { ChatMessage, ProductScope } from '../../../shared/records/chat-message.ts';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import { velmora } from '../../ui/bridge.ts';
import { patch } from '../../ui/store.ts';
import { appendMessages, chat, setMessageShots } from '../state/chat.ts';
import { freshTurn, showLiveTurn } from '../state/live-turn.ts';
import { changeOutbox } from '../state/outbox.ts';
import { fitsIntoComposer, putIntoComposer } from './composer-draft.ts';
import { isImageAttachment, makeQueuedMessage, type Outgoing } from './queue/queue-rules.ts';

/** A message on its way, with the place it returns to should it get lost. */
export type SentMessage = Outgoing &
  (
    | { from: 'queue' | 'screen' }
    /** `typed` is the text without the line about a picked element. */
    | { from: 'composer'; typed: string }
  );

/** Shows the message and an empty turn at once; what the main process stores replaces both. */
export function showSent(
  { text, images }: Outgoing,
  place: { endpointId: string } | { changeScope: ProductScope },
) {
  const now = Date.now();
  const id = `tmp-${now}`;
  const files = images
    .filter((file) => !isImageAttachment(file))
    .map(({ name, size }) => ({ path: '', name, size }));
  if (images.length > 0)
    setMessageShots(
      id,
      images.filter(isImageAttachment).map(({ dataUrl }) => dataUrl),
    );
  const createdAt = new Date(now).toISOString();
  patch(chat, { windowStart: undefined }); // the view goes to the end
  appendMessages([{ id, role: 'user', text, createdAt, ...place, ...(files.length > 0 && { files }) }]);
  showLiveTurn(freshTurn('', now));
}

/** For the main process: the text, the files if there are any, and whether a button has written it. */
export const contentOf = ({ from, text, images }: SentMessage) =>
  [text, images.length > 0 ? [...images] : undefined, from === 'screen'] as const;

const hasUserMessageSince = (messages: readonly ChatMessage[], sentAt: string): boolean =>
  messages.some((message) => message.role === 'user' && !message.steer && message.createdAt >= sentAt);

/** After a failure: a message that was not stored goes back where it came from. Answers where that is. */
export async function returnIfLost(
  project: ProjectRecord,
  endpoints: readonly ProjectRecord[],
  message: SentMessage,
  sentAt: string,
): Promise<'composer' | 'queue' | undefined> {
  if (message.from === 'screen') return undefined; // its button can be pressed again
  const pages = await Promise.all(endpoints.map(({ id }) => velmora.chatPage(id).catch(() => undefined)));
  if (pages.some((page) => page && hasUserMessageSince(page.messages, sentAt))) return undefined;

  const productId = productIdOf(project);
  if (message.from === 'composer' && fitsIntoComposer(productId, message)) {
    putIntoComposer(productId, message);
    return 'composer';
  }
  changeOutbox(productId, ({ queue }) => ({
    queue: [makeQueuedMessage(project.id, message), ...queue],
  }));
  return 'queue';
}
