import { focusComposer } from '../../sending/focus-composer.ts';
import { sendMessage } from '../../sending/send-message.ts';
import type { ProductMessage } from '../../state/chat.ts';
import { selectedProduct } from '../../state/products.ts';

/** Sends a prepared text to the endpoint that wrote the message. */
export function answer({ endpointId }: ProductMessage, text: string): void {
  const target = selectedProduct()?.endpoints.find(({ id }) => id === endpointId);
  void sendMessage(text, target);
  // The pressed button is off or gone from now on, and would take the keyboard with it.
  focusComposer();
}
