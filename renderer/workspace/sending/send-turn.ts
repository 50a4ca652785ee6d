import type { SendTurnResult } from '../../../shared/bridge/areas/chat.ts';
import { productIdOf } from '../../../shared/products/products.ts';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import { workspaceMessages } from '../../messages/workspace/workspace-messages.ts';
import { velmora } from '../../ui/bridge.ts';
import { friendlyError } from '../../ui/errors/friendly-error.ts';
import { currentT } from '../../ui/language/locale.ts';
import { loadChatPages } from '../conversation/load-chat-pages.ts';
import { refreshAiStatus, refreshTasks } from '../conversation/tasks.ts';
import { showHintAfter } from '../hints/show-hint.ts';
import { appendMessages, chat, setMessageShots, showNotice, showNoticeFor } from '../state/chat.ts';
import { latestLiveTurn, showLiveTurn } from '../state/live-turn.ts';
import { isSelected } from '../state/products.ts';
import { endSending, markSending } from '../state/turns.ts';
import { releaseQueue, settleQueue } from './queue/settle-queue.ts';
import { contentOf, returnIfLost, type SentMessage, showSent } from './sent-message.ts';
import { dropSteered } from './steer-turn.ts';

/** One turn on one endpoint, from the message to its reply. The endpoint need not be, or stay, selected. */
export async function sendTurn(
  project: ProjectRecord,
  message: SentMessage,
  onFailure?: (failure: unknown) => void,
): Promise<void> {
  const sentAt = new Date().toISOString();
  markSending(project.id);
  if (isSelected(project.id)) {
    showNotice(undefined);
    showSent(message, { endpointId: project.id });
  }

  let aborted = false;
  let queueWaits = false;
  try {
    const result = await velmora.chatSend(project.id, ...contentOf(message));
    aborted = result.aborted;
    dropSteered(
      productIdOf(project),
      result.steers.map(({ id }) => id),
    );
    if (isSelected(project.id)) showReply(project.id, result);
  } catch (failure) {
    const returnedTo = await returnIfLost(project, [project], message, sentAt);
    queueWaits = message.from === 'queue' || returnedTo === 'queue'; // or it would fail again and again
    showFailure(project, failure, returnedTo === 'composer');
    onFailure?.(failure);
  }

  if (isSelected(project.id)) showLiveTurn(undefined);
  const reloaded = loadChatPages(project); // first, so that the queue waits for it
  endSending(project.id);
  if (queueWaits) releaseQueue(productIdOf(project));
  else settleQueue(project, aborted);
  await reloaded;
}

function showReply(endpointId: string, { steers, reply }: SendTurnResult): void {
  const shots = latestLiveTurn()?.shots ?? [];
  if (shots.length > 0) setMessageShots(reply.id, shots.slice(-3));
  appendMessages([...steers, reply].map((message) => ({ ...message, endpointId })));
  const snapshots = chat.get().messages.filter((message) => message.role === 'assistant' && message.sha);
  if (snapshots.length >= 2) showHintAfter('rollback', 600);
  refreshTasks(endpointId);
  refreshAiStatus(endpointId);
}

function showFailure(project: ProjectRecord, failure: unknown, isBackInComposer: boolean): void {
  const t = currentT(workspaceMessages);
  const text = t('chat.error', { message: friendlyError(failure) });
  showNoticeFor(project, isBackInComposer ? text + t('chat.errorKept') : text);
}
