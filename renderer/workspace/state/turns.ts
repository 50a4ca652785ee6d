import { type ProductGroup, productIdOf } from '../../../shared/products/products.ts';
import type { ProductScope, UserMessage } from '../../../shared/records/chat-message.ts';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import { makeStore, useStore } from '../../ui/store.ts';
import { selectedEndpoint, useSelectedEndpoint, useSelectedProduct } from './products.ts';

/** One message that runs on the endpoints of a product, one after another. */
export interface ProductRun {
  scope: ProductScope;
  workingEndpointId?: string;
  /** The endpoints whose turn has ended. */
  done: readonly string[];
  startedAt: number;
}

/** The work in flight, in every product. */
export interface TurnsState {
  /** When the send or rollback began, by endpoint. */
  sending: Readonly<Record<string, number>>;
  productRuns: Readonly<Record<string, ProductRun>>;
  /** Messages that have reached the running turn, by endpoint. */
  steerBubbles: Readonly<Record<string, readonly UserMessage[]>>;
}

export const turns = makeStore<TurnsState>({ sending: {}, productRuns: {}, steerBubbles: {} });

/** When the work began that this window has in flight for the endpoint or its product, selected or not. */
export function workingSince(record: ProjectRecord): number | undefined {
  const { sending, productRuns } = turns.get();
  return sending[record.id] ?? productRuns[productIdOf(record)]?.startedAt;
}

export const isWorking = (record: ProjectRecord | undefined): boolean =>
  record !== undefined && workingSince(record) !== undefined;

/** The selected endpoint or its product is being worked on. */
export const isBusy = (): boolean => isWorking(selectedEndpoint());

export function useBusy(): boolean {
  const selected = useSelectedEndpoint();
  return useStore(turns, () => isWorking(selected));
}

/** Where a turn is shown: at its endpoint, or at all of the product when the message runs on several. */
export const turnPlace = (record: ProjectRecord): string =>
  productIdOf(record) in turns.get().productRuns ? productIdOf(record) : record.id;

const without = <Value>(all: Readonly<Record<string, Value>>, keys: readonly string[]) =>
  Object.fromEntries(Object.entries(all).filter(([key]) => !keys.includes(key)));

export const markSending = (endpointId: string): void =>
  turns.set((now) => ({ ...now, sending: { ...now.sending, [endpointId]: Date.now() } }));

export const endSending = (endpointId: string): void =>
  turns.set((now) => ({
    ...now,
    sending: without(now.sending, [endpointId]),
    steerBubbles: without(now.steerBubbles, [endpointId]),
  }));

export const setProductRun = (productId: string, run: ProductRun): void =>
  turns.set((now) => ({ ...now, productRuns: { ...now.productRuns, [productId]: run } }));

export const endProductRun = ({ id, endpoints }: ProductGroup): void =>
  turns.set((now) => ({
    ...now,
    productRuns: without(now.productRuns, [id]),
    steerBubbles: without(
      now.steerBubbles,
      endpoints.map((record) => record.id),
    ),
  }));

/** The message that runs on the endpoints of the selected product. */
export function useProductRun(): ProductRun | undefined {
  const productId = useSelectedProduct()?.id;
  return useStore(turns, ({ productRuns }) => (productId ? productRuns[productId] : undefined));
}
