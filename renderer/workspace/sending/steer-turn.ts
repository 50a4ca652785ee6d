import { productIdOf } from '../../../shared/products/products.ts';
import type { UserMessage } from '../../../shared/records/chat-message.ts';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import { velmora } from '../../ui/bridge.ts';
import { showHint } from '../hints/show-hint.ts';
import { changeOutbox, outboxOf, type QueuedMessage } from '../state/outbox.ts';
import { isWorking, turns } from '../state/turns.ts';
import { makeQueuedMessage, type Outgoing, queueCanSteer } from './queue/queue-rules.ts';

/** Steers whose delivery was reported before the window had learned their id. */
const deliveredEarly = new Set<string>();

/** Queues a message written during a turn and, if it is only text, offers it to that turn. */
export async function steerTurn(project: ProjectRecord, message: Outgoing): Promise<void> {
  const productId = productIdOf(project);
  const item = makeQueuedMessage(project.id, message);
  const canSteer = queueCanSteer(outboxOf(productId).queue, item);
  changeOutbox(productId, ({ queue }) => ({ queue: [...queue, item] }));
  showHint('queue');

  const run = turns.get().productRuns[productId];
  const target = run ? run.workingEndpointId : project.id;
  if (!target || !canSteer) return;
  const steer = await velmora.chatSteer(target, message.text).catch(() => null); // then it goes after the turn
  if (!steer) return;
  if (!outboxOf(productId).queue.some(({ id }) => id === item.id)) {
    await velmora.chatUnsteer(target, steer.id);
  } else if (isWorking(project)) {
    // The answer's text has placeholders where secrets were typed.
    const marked = { ...item, text: steer.text, steered: { steerId: steer.id, target } };
    changeOutbox(productId, ({ queue }) => ({
      queue: queue.map((other) => (other.id === item.id ? marked : other)),
    }));
    if (deliveredEarly.delete(steer.id)) noteSteersDelivered(productId, target, [steer.id]);
  }
}

/** Takes the messages that reached a turn out of the queue, and answers them. */
export function dropSteered(productId: string, steerIds: readonly string[]): QueuedMessage[] {
  const reached = ({ steered }: QueuedMessage) => steered !== undefined && steerIds.includes(steered.steerId);
  const { queue } = outboxOf(productId);
  changeOutbox(productId, { queue: queue.filter((item) => !reached(item)) });
  return queue.filter(reached);
}

/** The running turn has read these: they leave the queue and stand in the chat until the reply comes. */
export function noteSteersDelivered(
  productId: string,
  endpointId: string,
  steerIds: readonly string[],
): void {
  const items = dropSteered(productId, steerIds);
  const createdAt = new Date().toISOString();
  const bubbles: UserMessage[] = [];
  for (const id of steerIds) {
    const item = items.find(({ steered }) => steered?.steerId === id);
    if (item) bubbles.push({ id, role: 'user', text: item.text, createdAt, steer: 'delivered' });
    else deliveredEarly.add(id);
  }
  turns.set((now) => ({
    ...now,
    steerBubbles: {
      ...now.steerBubbles,
      [endpointId]: [...(now.steerBubbles[endpointId] ?? []), ...bubbles],
    },
  }));
}
