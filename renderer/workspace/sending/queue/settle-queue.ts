import { productIdOf, sameProduct } from '../../../../shared/products/products.ts';
import type { ProjectRecord } from '../../../../shared/records/project.ts';
import { makeStore } from '../../../common/store.ts';
import { changeOutbox, outboxOf } from '../../state/outbox.ts';
import { isInSelectedProduct } from '../../state/products.ts';
import { putIntoComposer } from '../composer-draft.ts';
import { makeQueuedMessage, type Outgoing, takeBackBatch } from './queue-rules.ts';

/** The endpoints to which their product's queue goes as soon as it can; one for each product. */
export const queueTriggers = makeStore<readonly ProjectRecord[]>([]);

/** The products whose turn is being stopped so that their queue can go. */
export const sendNowRequests = new Set<string>();

/** After a turn, what it hasn't taken is an ordinary message again. Answers whether "Send now" had stopped it. */
export function releaseQueue(productId: string): boolean {
  changeOutbox(productId, ({ queue }) => ({ queue: queue.map(({ steered: _, ...item }) => item) }));
  return sendNowRequests.delete(productId);
}

function triggerQueue(project: ProjectRecord): void {
  queueTriggers.set((now) => (now.some((other) => sameProduct(other, project)) ? now : [...now, project]));
}

/** Sends a message behind those that wait, as soon as the chat takes one. Asked twice, it goes once. */
export function sendSoon(project: ProjectRecord, message: Outgoing): void {
  changeOutbox(productIdOf(project), ({ queue }) => {
    const last = queue.at(-1);
    const isRepeated =
      message.images.length === 0 && last?.text === message.text && last.endpointId === project.id;
    return isRepeated ? {} : { queue: [...queue, makeQueuedMessage(project.id, message)] };
  });
  triggerQueue(project);
}

/** When work has ended: the queue goes next, unless the person stopped the turn. Then it is theirs again. */
export function settleQueue(project: ProjectRecord, aborted = false): void {
  const productId = productIdOf(project);
  const sendNow = releaseQueue(productId);
  const { queue, attachments } = outboxOf(productId);
  if (queue.length === 0) return;
  if (!aborted || sendNow) {
    triggerQueue(project);
  } else if (isInSelectedProduct(project)) {
    const batch = takeBackBatch(queue, attachments.length);
    changeOutbox(productId, { queue: batch.rest });
    putIntoComposer(productId, batch);
  }
}
