import { workspaceMessages } from '../../messages/workspace/workspace-messages.ts';
import { velmora } from '../../ui/bridge.ts';
import { friendlyError } from '../../ui/errors/friendly-error.ts';
import { currentT } from '../../ui/language/locale.ts';
import { patch } from '../../ui/store.ts';
import { appendMessages, chat, type LoadedPage, showNotice } from '../state/chat.ts';
import { beginChatRequest, showPages } from './show-pages.ts';
import { firstShown, pageSize } from './shown-messages.ts';

/** Draws more of what is loaded; when all of that is drawn, asks for the pages before. */
export async function loadEarlierMessages(): Promise<void> {
  if (firstShown() > 0) return patch(chat, { windowStart: Math.max(0, firstShown() - pageSize) });
  const { pages, chatLoading, loadingEarlier, deletingMessageId } = chat.get();
  if (chatLoading || loadingEarlier || deletingMessageId) return;
  const isNewest = beginChatRequest({ loadingEarlier: true });
  try {
    const longer = await Promise.all(pages.map(withPageBefore));
    if (!isNewest()) return;
    // A message on its way is in no page yet.
    const unstored = chat.get().messages.filter(({ id }) => id.startsWith('tmp-'));
    showPages(longer, { windowStart: 0, loadingEarlier: false });
    if (longer.some((page) => page.reset)) showNotice(currentT(workspaceMessages)('chat.pageUpdated'));
    else appendMessages(unstored);
  } catch (failure) {
    if (isNewest()) patch(chat, { loadingEarlier: false, notice: friendlyError(failure) });
  }
}

async function withPageBefore(page: LoadedPage): Promise<LoadedPage> {
  const { projectId, nextBefore, revision } = page;
  if (nextBefore === null) return { ...page, reset: false };
  const answer = await velmora.chatPage(projectId, nextBefore, revision);
  const messages = answer.reset ? answer.messages : [...answer.messages, ...page.messages];
  return { ...answer, projectId, messages };
}
