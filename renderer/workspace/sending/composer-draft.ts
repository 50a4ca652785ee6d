import { attachmentsPerMessage } from '../../../shared/attachments.ts';
import type { Store } from '../../ui/store.ts';
import { changeEndpoint } from '../state/endpoint.ts';
import { changeOutbox, outbox, outboxOf } from '../state/outbox.ts';
import { products, selectedProduct } from '../state/products.ts';
import { splitPicked } from './picked-context.ts';
import { joinLines, type Outgoing } from './queue/queue-rules.ts';

/** The text being written for the selected product. */
export const composerDraft: Store<string> = {
  get() {
    const product = selectedProduct();
    return product ? outboxOf(product.id).draft : '';
  },
  set(next) {
    const product = selectedProduct();
    if (product)
      changeOutbox(product.id, ({ draft }) => ({ draft: next instanceof Function ? next(draft) : next }));
  },
  subscribe(changed) {
    const ends = [outbox.subscribe(changed), products.subscribe(changed)];
    return () => {
      for (const end of ends) end();
    };
  },
};

export const fitsIntoComposer = (productId: string, { images }: Outgoing): boolean =>
  outboxOf(productId).attachments.length + images.length <= attachmentsPerMessage;

/** Puts a message before whatever has been written since; the element that it speaks of is picked again. */
export function putIntoComposer(productId: string, { text, images }: Outgoing): void {
  const { words, picked } = splitPicked(text);
  const { selectedId } = products.get();
  if (picked && selectedId && selectedProduct()?.id === productId)
    changeEndpoint(selectedId, { pickedElement: picked });
  changeOutbox(productId, ({ draft, attachments }) => ({
    draft: joinLines([words, draft]),
    attachments: [...images, ...attachments],
  }));
}

export const clearComposer = (productId: string): void =>
  changeOutbox(productId, { draft: '', attachments: [], attachNotice: undefined });
