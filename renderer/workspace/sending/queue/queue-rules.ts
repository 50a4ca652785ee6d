import { attachmentsPerMessage, isImageType } from '../../../../shared/attachments.ts';
import type { WindowAttachment } from '../../../../shared/bridge/areas/chat.ts';
import type { QueuedMessage } from '../../state/outbox.ts';

export const isImageAttachment = ({ mediaType }: WindowAttachment): boolean => isImageType(mediaType);

/** What goes to the agent as one message. */
export interface Outgoing {
  text: string;
  images: readonly WindowAttachment[];
}

export type QueueBatch = Outgoing & { rest: readonly QueuedMessage[] };

export const isEmptyMessage = ({ text, images }: Outgoing): boolean => !text && images.length === 0;
export const joinLines = (texts: readonly string[]): string => texts.filter(Boolean).join('\n');

const imageCount = (item: QueuedMessage) => item.images?.length ?? 0;

export function makeQueuedMessage(endpointId: string, { text, images }: Outgoing): QueuedMessage {
  const id = `q-${Date.now()}-${Math.random().toString(36).slice(2, 6).padEnd(4, '0')}`;
  return { id, endpointId, text, ...(images.length > 0 && { images }) };
}

/** A running turn takes only text, and nothing may overtake a message that waits with its images. */
export const queueCanSteer = (queue: readonly QueuedMessage[], item: QueuedMessage): boolean =>
  [...queue, item].every((waiting) => imageCount(waiting) === 0);

/** As much from the front as makes one message; the first item in any case. */
export function takeQueueBatch(
  queue: readonly QueuedMessage[],
  capacity = attachmentsPerMessage,
): QueueBatch {
  let images = 0;
  const tooMuch = queue.findIndex((item, index) => {
    images += imageCount(item);
    return index > 0 && imageCount(item) > 0 && images > capacity;
  });
  const taken = tooMuch < 0 ? queue : queue.slice(0, tooMuch);
  return {
    text: joinLines(taken.map((item) => item.text)),
    images: taken.flatMap((item) => item.images ?? []),
    rest: queue.slice(taken.length),
  };
}

/** As much from the front as fits into a composer that holds `attached` files already. */
export function takeBackBatch(queue: readonly QueuedMessage[], attached: number): QueueBatch {
  const capacity = attachmentsPerMessage - attached;
  const [first] = queue;
  if (first && imageCount(first) > capacity) return { text: '', images: [], rest: queue };
  return takeQueueBatch(queue, capacity);
}
