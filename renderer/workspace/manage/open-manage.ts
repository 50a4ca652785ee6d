import { patch } from '../../ui/store.ts';
import { refreshCloudStatus } from '../cloud/status/cloud-status.ts';
import { refreshAiStatus } from '../conversation/tasks.ts';
import { dialogs, type ManageRequest } from '../state/dialogs.ts';
import { products } from '../state/products.ts';

/** Opens the management panel of an endpoint, or of the selected one. */
export function openManage({
  projectId = products.get().selectedId,
  ...how
}: Partial<ManageRequest> = {}): void {
  if (projectId) patch(dialogs, { goLive: undefined, manage: { projectId, ...how } });
}

export const openEnvSettings = (projectId?: string): void => openManage({ projectId, section: 'env' });
export const openLanguageSettings = (): void => openManage({ section: 'langs' });
export const publishWebsite = (projectId: string): void => openGoLive(projectId, true);

export const openGoLive = (projectId: string, auto = false): void =>
  patch(dialogs, { manage: undefined, goLive: { projectId, auto } });

export function closeManage(): void {
  const { manage, goLive } = dialogs.get();
  const { projectId } = manage ?? goLive ?? {};
  if (!projectId) return;
  patch(dialogs, { manage: undefined, goLive: undefined });
  refreshCloudStatus(projectId);
  refreshAiStatus(projectId);
}
