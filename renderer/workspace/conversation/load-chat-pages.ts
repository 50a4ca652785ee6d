import type { PreviewState } from '../../../shared/records/preview-state.ts';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import { workspaceMessages } from '../../messages/workspace/workspace-messages.ts';
import { velmora } from '../../ui/bridge.ts';
import { friendlyError } from '../../ui/errors/friendly-error.ts';
import { currentT } from '../../ui/language/locale.ts';
import { patch } from '../../ui/store.ts';
import { chat, type LoadedPage, showNotice } from '../state/chat.ts';
import { changeEndpoint, endpoint } from '../state/endpoint.ts';
import { isSelected, productOf } from '../state/products.ts';
import { beginChatRequest, showPages } from './show-pages.ts';

export interface LoadedChat {
  preview: PreviewState | undefined;
  hasMessages: boolean;
}

/** Shows the newest page of every endpoint of the selected product. Answers nothing when it failed or came too late. */
export async function loadChatPages(selected: ProjectRecord): Promise<LoadedChat | undefined> {
  if (!isSelected(selected.id)) return undefined;
  const isNewest = beginChatRequest({ chatLoading: true, chatLoadError: undefined });
  const { preview: knownPreview } = endpoint.get() ?? {};
  try {
    const pages = await Promise.all(
      productOf(selected).endpoints.map(async ({ id }) => ({
        ...(await velmora.chatPage(id)),
        projectId: id,
      })),
    );
    if (!isNewest()) return undefined;
    const own = pages.find((page) => page.projectId === selected.id);
    // What was heard of the preview meanwhile is newer than the page.
    if (endpoint.get()?.preview === knownPreview)
      changeEndpoint(selected.id, { preview: own?.preview ?? undefined });
    if (pages.some((page) => page.recovered)) showNotice(currentT(workspaceMessages)('chat.recovered'));
    const { windowStart, pages: held } = chat.get();
    const isReadFurtherUp = windowStart !== undefined;
    showPages(isReadFurtherUp ? pages.map((page) => withHeldBefore(page, held)) : pages, {
      chatLoading: false,
    });
    return { preview: endpoint.get()?.preview, hasMessages: pages.some((page) => page.messages.length > 0) };
  } catch (failure) {
    if (isNewest()) patch(chat, { chatLoading: false, chatLoadError: friendlyError(failure) });
    return undefined;
  }
}

/** Keeps what was loaded before the page, as long as the page begins at a message that still stands where it stood. */
function withHeldBefore(page: LoadedPage, held: readonly LoadedPage[]): LoadedPage {
  const old = held.find(({ projectId }) => projectId === page.projectId);
  const seam = (page.nextBefore ?? 0) - (old?.nextBefore ?? 0);
  if (!old || seam <= 0 || old.messages[seam]?.id !== page.messages[0]?.id) return page;
  return {
    ...page,
    messages: [...old.messages.slice(0, seam), ...page.messages],
    nextBefore: old.nextBefore,
  };
}
