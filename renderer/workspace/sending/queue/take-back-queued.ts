import { workspaceMessages } from '../../../messages/workspace/workspace-messages.ts';
import { velmora } from '../../../ui/bridge.ts';
import { currentT } from '../../../ui/language/locale.ts';
import { changeOutbox, outboxOf, type QueuedMessage } from '../../state/outbox.ts';
import { selectedProduct } from '../../state/products.ts';
import { fitsIntoComposer, putIntoComposer } from '../composer-draft.ts';

/** Takes a message out of the queue: into the composer with `edit`, else for good. Too late once the model has it. */
export async function takeBackQueued(item: QueuedMessage, edit: boolean): Promise<void> {
  const productId = selectedProduct()?.id;
  if (!productId) return;
  const queued = () => outboxOf(productId).queue.find(({ id }) => id === item.id);
  const message = { text: item.text, images: item.images ?? [] };
  if (edit && !fitsIntoComposer(productId, message)) {
    return changeOutbox(productId, { attachNotice: currentT(workspaceMessages)('composer.tooMany') });
  }
  const steered = queued()?.steered;
  if (steered && !(await velmora.chatUnsteer(steered.target, steered.steerId).catch(() => false))) return;
  if (!queued()) return; // the turn has ended meanwhile, and the queue has gone its way

  changeOutbox(productId, ({ queue }) => ({ queue: queue.filter(({ id }) => id !== item.id) }));
  if (edit) putIntoComposer(productId, message);
}
