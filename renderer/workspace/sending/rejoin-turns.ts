import type { ProjectRecord } from '../../../shared/records/project.ts';
import { velmora } from '../../ui/bridge.ts';
import { loadChatPages } from '../conversation/load-chat-pages.ts';
import { refreshTasks } from '../conversation/tasks.ts';
import { showLiveTurn } from '../state/live-turn.ts';
import { findProject, isSelected } from '../state/products.ts';
import { endSending, markSending } from '../state/turns.ts';
import { settleQueue } from './queue/settle-queue.ts';

/** Turns outlive the page that sent them. The next page takes them as its own, so that they can be steered and stopped. */
export function rejoinTurns(running: readonly string[]): void {
  for (const projectId of running) {
    const project = findProject(projectId);
    if (project) rejoinTurn(project);
  }
}

/** Takes a running turn as this page's own, until its reply is stored. */
export async function rejoinTurn(project: ProjectRecord): Promise<void> {
  markSending(project.id);
  const { aborted } = await velmora.chatEnded(project.id);
  if (isSelected(project.id)) showLiveTurn(undefined);
  const reloaded = loadChatPages(project); // first, so that the queue waits for it
  endSending(project.id);
  settleQueue(project, aborted);
  await Promise.all([reloaded, refreshTasks(project.id)]);
}
