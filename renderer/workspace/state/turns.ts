import type { ProductGroup } from '../../../shared/products.ts';
import type { ProductScope, UserMessage } from '../../../shared/records/chat-message.ts';
import { makeStore, useStore } from '../../common/store.ts';
import { products, selectedProduct, useSelectedProduct } from './products.ts';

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

const works = ({ sending, productRuns }: TurnsState, product?: ProductGroup, endpointId?: string) =>
  (product !== undefined && product.id in productRuns) || (endpointId !== undefined && endpointId in sending);

/** The selected endpoint or its product is being worked on. */
export const isBusy = (): boolean => works(turns.get(), selectedProduct(), products.get().selectedId);

export function useBusy(): boolean {
  const product = useSelectedProduct();
  const selectedId = useStore(products, (state) => state.selectedId);
  return useStore(turns, (state) => works(state, product, selectedId));
}
