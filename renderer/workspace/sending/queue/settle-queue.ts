import { productIdOf, sameProduct } from '../../../../shared/products/products.ts';
import type { ProjectRecord } from '../../../../shared/records/project.ts';
import { makeStore } from '../../../ui/store.ts';
import { changeOutbox, outboxOf, type QueuedMessage } from '../../state/outbox.ts';
import { findProject, isInSelectedProduct } from '../../state/products.ts';
import { isWorking } from '../../state/turns.ts';
import { putIntoComposer } from '../composer-draft.ts';
import { makeQueuedMessage, type Outgoing, takeBackBatch } from './queue-rules.ts';

/** The endpoints to which their product's queue goes as soon as it can; one for each product. */
export const queueTriggers = makeStore<readonly ProjectRecord[]>([]);

/** The products whose turn is being stopped so that their queue can go. */
export const sendNowRequests = new Set<string>();

/** What was written to a side of the product whose turn goes on stays with that turn. */
const isTaken = ({ endpointId }: QueuedMessage): boolean => isWorking(findProject(endpointId));

/** After a turn, what it hasn't taken is an ordinary message again. Answers whether "Send now" had stopped it. */
export function releaseQueue(productId: string): boolean {
  const release = ({ steered: _, ...item }: QueuedMessage) => item;
  changeOutbox(productId, ({ queue }) => ({
    queue: queue.map((item) => (isTaken(item) ? item : release(item))),
  }));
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
  const free = queue.filter((item) => !isTaken(item));
  if (free.length === 0) return;
  if (!aborted || sendNow) {
    triggerQueue(project);
  } else if (isInSelectedProduct(project)) {
    const batch = takeBackBatch(free, attachments.length);
    changeOutbox(productId, { queue: queue.filter((item) => isTaken(item) || batch.rest.includes(item)) });
    putIntoComposer(productId, batch);
  }
}
