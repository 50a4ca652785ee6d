import { productIdOf } from '../../../shared/products/products.ts';
import { velmora } from '../../ui/bridge.ts';
import { friendlyError } from '../../ui/errors/friendly-error.ts';
import { showNotice } from '../state/chat.ts';
import { selectedEndpoint } from '../state/products.ts';
import { isBusy, turns } from '../state/turns.ts';
import { sendNowRequests, settleQueue } from './queue/settle-queue.ts';

/** Asks the running turn to stop; it has when its send is answered. */
export async function stopTurn(): Promise<void> {
  const selected = selectedEndpoint();
  if (!selected) return;
  try {
    if (productIdOf(selected) in turns.get().productRuns) await velmora.productChatAbort(selected.id);
    else await velmora.chatAbort(selected.id);
  } catch (failure) {
    showNotice(friendlyError(failure));
  }
}

/** Sends the queue without waiting for the running turn. */
export async function sendNow(): Promise<void> {
  const selected = selectedEndpoint();
  if (!selected) return;
  if (!isBusy()) return settleQueue(selected);
  sendNowRequests.add(productIdOf(selected));
  await stopTurn();
}
