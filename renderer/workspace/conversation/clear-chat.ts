import type { ProjectRecord } from '../../../shared/records/project.ts';
import { workspaceMessages } from '../../messages/workspace/workspace-messages.ts';
import { velmora } from '../../ui/bridge.ts';
import { friendlyError } from '../../ui/errors/friendly-error.ts';
import { currentT } from '../../ui/language/locale.ts';
import { confirm } from '../../ui/modal/confirm.tsx';
import { showNoticeFor } from '../state/chat.ts';
import { selectedEndpoint } from '../state/products.ts';
import { isChatAtRest } from './can-edit-chat.ts';
import { loadChatPages } from './load-chat-pages.ts';

/** Asks, then empties an endpoint's conversation, and tells where its backup lies. */
export async function askClearChat(project: ProjectRecord): Promise<void> {
  if (!isChatAtRest()) return;
  const t = currentT(workspaceMessages);
  if (!(await confirm({ title: t('chat.clearTitle'), body: t('chat.clearBody'), ok: t('chat.clearOk') })))
    return;
  try {
    const path = await velmora.chatClear(project.id);
    const selected = selectedEndpoint();
    if (selected) await loadChatPages(selected);
    if (path) showNoticeFor(project, t('chat.clearedBackup', { path }));
  } catch (failure) {
    showNoticeFor(project, friendlyError(failure));
  }
}
