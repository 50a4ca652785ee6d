import { velmora } from '../../ui/bridge.ts';
import { readStoredList, writeStored } from '../../ui/hooks/stored.ts';
import { makeStore } from '../../ui/store.ts';
import { changeEndpoint } from '../state/endpoint.ts';

export async function refreshTasks(projectId: string): Promise<void> {
  const markdown = await velmora.projectTasks(projectId).catch(() => null);
  changeEndpoint(projectId, { tasksMarkdown: markdown ?? undefined });
}

export async function refreshAiStatus(projectId: string): Promise<void> {
  const aiStatus = await velmora.projectAiStatus(projectId).catch(() => undefined); // the last answer stands
  if (aiStatus) changeEndpoint(projectId, { aiStatus });
}

export function djb2Hash(text: string): string {
  let hash = 5381;
  for (let index = 0; index < text.length; index++) hash = (hash * 33 + text.charCodeAt(index)) | 0;
  return (hash >>> 0).toString(36);
}

/** Names one state of one task list, so that a dismissed list comes back when it changes. */
export const taskKey = (projectId: string, markdown: string): string => `${projectId}:${djb2Hash(markdown)}`;

const dismissedKey = 'tova-tasks-dismissed';
const keptDismissals = 50;

/** Keys of the task lists that were put away, oldest first. */
export const dismissedTasks = makeStore<readonly string[]>(readStoredList(dismissedKey));

export function dismissTasks(key: string): void {
  dismissedTasks.set((now) => [...new Set([...now, key])].slice(-keptDismissals));
  writeStored(dismissedKey, JSON.stringify(dismissedTasks.get()));
}
