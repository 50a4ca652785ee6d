import { defaultEndpoint, type ProductGroup, productIdOf } from '../../../shared/products/products.ts';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import { patch } from '../../ui/store.ts';
import { loadChatPages } from '../conversation/load-chat-pages.ts';
import { beginChatRequest } from '../conversation/show-pages.ts';
import { refreshAiStatus, refreshTasks } from '../conversation/tasks.ts';
import { ideaSearch } from '../ideas/idea-search.ts';
import { initialViewport, shouldStartPreview, startPreview } from '../preview/preview-actions.ts';
import { chat, emptyChat, showWaitingNotice } from '../state/chat.ts';
import { dialogs } from '../state/dialogs.ts';
import { endpoint, freshEndpoint } from '../state/endpoint.ts';
import { freshTurn, latestLiveTurn, showLiveTurn, unseenTurns } from '../state/live-turn.ts';
import { isInSelectedProduct, isSelected, products, selectedEndpoint } from '../state/products.ts';
import { turnPlace, turns, workingSince } from '../state/turns.ts';

/** The one way to select an endpoint. It is selected at once; the answer comes when its chat has loaded. */
export async function openProject(record: ProjectRecord): Promise<void> {
  if (!isSelected(record.id)) select(record);
  showWaitingNotice(productIdOf(record));
  const loaded = await loadChatPages(record);
  if (!isSelected(record.id)) return;
  if (loaded && shouldStartPreview(record, loaded.preview, loaded.hasMessages)) startPreview(record);
  refreshTasks(record.id);
  refreshAiStatus(record.id);
}

/** Opens a product where it was left. */
export function openProduct(product: ProductGroup): Promise<void> {
  const lastId = products.get().lastEndpointByProduct[product.id];
  return openProject(product.endpoints.find(({ id }) => id === lastId) ?? defaultEndpoint(product));
}

export function closeProject(): void {
  beginChatRequest({}); // a page on its way would fill the chat again
  chat.set(emptyChat);
  endpoint.set(undefined);
  ideaSearch.reset();
  showLiveTurn(undefined);
  patch(products, { selectedId: undefined });
}

function select(record: ProjectRecord): void {
  const productId = productIdOf(record);
  const sameProduct = isInSelectedProduct(record);
  const isRun = productId in turns.get().productRuns;

  patch(dialogs, { memoryEditor: false, lightbox: undefined });
  chat.set((now) => ({ ...(sameProduct ? now : emptyChat), windowStart: undefined, chatLoading: true }));
  endpoint.set(freshEndpoint(record.id, initialViewport(record)));
  ideaSearch.reset();
  // All endpoints of a product show the one turn of its run.
  if (!sameProduct || !isRun) switchLiveTurn(record);
  products.set((now) => ({
    ...now,
    selectedId: record.id,
    lastEndpointByProduct: { ...now.lastEndpointByProduct, [productId]: record.id },
  }));
}

/** Puts the shown turn aside, and shows this endpoint's as far as it has come. */
function switchLiveTurn(record: ProjectRecord): void {
  const left = selectedEndpoint();
  if (left) unseenTurns.set(turnPlace(left), latestLiveTurn());
  const unseen = unseenTurns.get(turnPlace(record));
  const since = workingSince(record);
  if (since === undefined) showLiveTurn(undefined);
  else showLiveTurn(unseen && unseen.startedAt >= since ? unseen : freshTurn('', since));
}
