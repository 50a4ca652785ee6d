import type { SessionEvent } from '../../../shared/records/session-event.ts';
import { velmora } from '../../common/bridge.ts';
import { loadChatPages } from '../conversation/load-chat-pages.ts';
import { refreshTasks } from '../conversation/tasks.ts';
import { openProject } from '../products/open-project.ts';
import { refreshProjects } from '../products/refresh-projects.ts';
import { dialogs } from '../state/dialogs.ts';
import { showLiveTurn } from '../state/live-turn.ts';
import { findProject, isSelected } from '../state/products.ts';
import { isWorking } from '../state/turns.ts';
import { applySessionEvent } from './apply-session-event.ts';

/** The projects in which a turn runs that this window did not send, such as a task from the cloud. */
const running = new Set<string>();

/** Shows such a turn, unless that would close an editor over the person's words. */
export async function followForeignTurn(start: SessionEvent): Promise<void> {
  const { projectId } = start;
  running.add(projectId);
  if (isSelected(projectId)) {
    applySessionEvent(start);
    return reloadChat(projectId);
  }
  const record = (await refreshProjects()).find(({ id }) => id === projectId);
  if (!record || dialogs.get().memoryEditor) return;
  const opened = openProject(record);
  if (running.has(projectId)) applySessionEvent(start);
  await opened;
}

const replyLooks = 20;
const replyLookMs = 150;

/** No answer to a send ends such a turn, so its last event does. The reply is stored a moment after that. */
export async function endForeignTurn(projectId: string): Promise<void> {
  running.delete(projectId);
  const isShownAndOver = () => {
    const record = findProject(projectId);
    return record !== undefined && isSelected(projectId) && !isWorking(record) && !running.has(projectId);
  };
  for (let look = 0; look < replyLooks && isShownAndOver() && !(await endsWithReply(projectId)); look++) {
    await new Promise((resume) => setTimeout(resume, replyLookMs));
  }
  if (!isShownAndOver()) return;
  showLiveTurn(undefined);
  await Promise.all([reloadChat(projectId), refreshTasks(projectId)]);
}

async function endsWithReply(projectId: string): Promise<boolean> {
  const page = await velmora.chatPage(projectId).catch(() => undefined); // the reload tells the failure
  return page?.messages.at(-1)?.role !== 'user';
}

async function reloadChat(projectId: string): Promise<void> {
  const record = findProject(projectId);
  if (record) await loadChatPages(record);
}
