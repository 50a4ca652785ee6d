import type { PreviewState } from '../../../shared/records/preview-state.ts';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import { velmora } from '../../common/bridge.ts';
import { friendlyError } from '../../common/errors/friendly-error.ts';
import { currentT } from '../../common/language/locale.ts';
import { patch } from '../../common/store.ts';
import { workspaceMessages } from '../../messages/workspace/workspace-messages.ts';
import { chat, showNotice } from '../state/chat.ts';
import { changeEndpoint } from '../state/endpoint.ts';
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
  try {
    const pages = await Promise.all(
      productOf(selected).endpoints.map(async ({ id }) => ({
        ...(await velmora.chatPage(id)),
        projectId: id,
      })),
    );
    if (!isNewest()) return undefined;
    const own = pages.find((page) => page.projectId === selected.id);
    const preview = own?.preview ?? undefined;
    changeEndpoint(selected.id, { preview, chatSettings: own?.settings });
    if (pages.some((page) => page.recovered)) showNotice(currentT(workspaceMessages)('chat.recovered'));
    showPages(pages, { chatLoading: false });
    return { preview, hasMessages: pages.some((page) => page.messages.length > 0) };
  } catch (failure) {
    if (isNewest()) patch(chat, { chatLoading: false, chatLoadError: friendlyError(failure) });
    return undefined;
  }
}
