import type { WindowAttachment } from '../../../shared/bridge/areas/chat.ts';
import { makeStore, useStore } from '../../ui/store.ts';
import { useSelectedProduct } from './products.ts';

/** A message written while the agent works. */
export interface QueuedMessage {
  id: string;
  /** The side of the product that it was written at, and so goes to. */
  endpointId: string;
  text: string;
  images?: readonly WindowAttachment[];
  /** Once it was handed to the running turn: its id there, and that turn's endpoint. */
  steered?: { steerId: string; target: string };
}

/** What the person has written for one product and not yet sent. */
export interface ProductOutbox {
  draft: string;
  attachments: readonly WindowAttachment[];
  /** Settles once all files that were added have been read. */
  reading?: Promise<unknown>;
  attachNotice?: string;
  /** For a product that is still to be made, whose first message takes them along. */
  ideaFiles?: readonly File[];
  queue: readonly QueuedMessage[];
}

const emptyOutbox: ProductOutbox = { draft: '', attachments: [], queue: [] };

/** By product, so that nothing typed is lost by looking at another. */
export const outbox = makeStore<Readonly<Record<string, ProductOutbox>>>({});

export const outboxOf = (productId: string): ProductOutbox => outbox.get()[productId] ?? emptyOutbox;

export function changeOutbox(
  productId: string,
  change: Partial<ProductOutbox> | ((now: ProductOutbox) => Partial<ProductOutbox>),
): void {
  const now = outboxOf(productId);
  const fields = change instanceof Function ? change(now) : change;
  outbox.set((all) => ({ ...all, [productId]: { ...now, ...fields } }));
}

/** One field of the selected product's outbox: typing redraws only who asks for the draft. */
export function useOutbox<Field extends keyof ProductOutbox>(field: Field): ProductOutbox[Field] {
  const productId = useSelectedProduct()?.id;
  return useStore(outbox, (all) => ((productId && all[productId]) || emptyOutbox)[field]);
}

export const useDraftText = (): string => useOutbox('draft');
