import { workspaceMessages } from '../../messages/workspace/workspace-messages.ts';
import { velmora } from '../../ui/bridge.ts';
import { friendlyError } from '../../ui/errors/friendly-error.ts';
import { currentT } from '../../ui/language/locale.ts';
import { confirm } from '../../ui/modal/confirm.tsx';
import { patch } from '../../ui/store.ts';
import { offerComposerFocus } from '../sending/focus-composer.ts';
import { chat, type LoadedPage, type ProductMessage, showNoticeFor } from '../state/chat.ts';
import { isSelected, selectedEndpoint } from '../state/products.ts';
import { isChatAtRest } from './can-edit-chat.ts';
import { beginChatRequest, showPages } from './show-pages.ts';

/** Asks, then removes a message of the person with its reply. The code stays as it is. */
export async function deleteExchange(message: Pick<ProductMessage, 'id' | 'endpointId'>): Promise<void> {
  const selected = selectedEndpoint();
  if (!selected || !isChatAtRest()) return;
  const t = currentT(workspaceMessages);
  const agreed = await confirm({
    title: t('chat.deleteTitle'),
    body: t('chat.deleteBody'),
    ok: t('chat.deleteOk'),
  });
  if (!agreed || !isSelected(selected.id) || !isChatAtRest()) return;

  const projectId = message.endpointId ?? selected.id;
  const isNewest = beginChatRequest({ deletingMessageId: message.id });
  try {
    const messages = await velmora.chatDeleteExchange(projectId, message.id);
    const whole = (page: LoadedPage) => ({ ...page, messages, total: messages.length, nextBefore: null });
    if (!isNewest()) return;
    showPages(chat.get().pages.map((page) => (page.projectId === projectId ? whole(page) : page)));
    offerComposerFocus(); // the button that was pressed is gone
  } catch (failure) {
    showNoticeFor(selected, friendlyError(failure));
  } finally {
    if (chat.get().deletingMessageId === message.id) patch(chat, { deletingMessageId: undefined });
  }
}
