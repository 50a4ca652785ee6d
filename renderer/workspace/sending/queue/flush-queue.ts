import { productIdOf } from '../../../../shared/products/products.ts';
import type { ProjectRecord } from '../../../../shared/records/project.ts';
import { chat } from '../../state/chat.ts';
import { changeOutbox, outboxOf } from '../../state/outbox.ts';
import { findProject, isInSelectedProduct, productOf } from '../../state/products.ts';
import { isWorking, turns } from '../../state/turns.ts';
import { isChatOpenFor, sendAt } from '../send-message.ts';
import { takeQueueBatch } from './queue-rules.ts';
import { queueTriggers } from './settle-queue.ts';

/** Sends each queue whose turn has come, batch by batch. Answers how to stop. */
export function watchQueues(): () => void {
  const ends = [queueTriggers, turns, chat].map((store) => store.subscribe(flushQueue));
  return () => {
    for (const end of ends) end();
  };
}

function canSend(project: ProjectRecord): boolean {
  const { endpoints } = productOf(project);
  const isWatched = endpoints.length === 1 || isInSelectedProduct(project);
  return isWatched && !endpoints.some(isWorking) && isChatOpenFor(project);
}

/** A trigger that can't be used yet stays until it can. */
function flushQueue(): void {
  const project = queueTriggers.get().find(canSend);
  if (!project) return;
  queueTriggers.set((now) => now.filter((other) => other !== project));
  const productId = productIdOf(project);
  const { queue } = outboxOf(productId);
  const [first] = queue;
  const target = first && (findProject(first.endpointId) ?? findProject(project.id));
  if (!target) return;
  const elsewhere = queue.findIndex(({ endpointId }) => endpointId !== first.endpointId);
  const together = elsewhere < 0 ? queue : queue.slice(0, elsewhere);
  const { text, images, rest } = takeQueueBatch(together);
  changeOutbox(productId, { queue: [...rest, ...queue.slice(together.length)] });
  sendAt(target, { from: 'queue', text, images });
}
