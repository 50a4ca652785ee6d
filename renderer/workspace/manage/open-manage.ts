import { patch } from '../../common/store.ts';
import { refreshCloudStatus } from '../cloud/status/cloud-status.ts';
import { refreshAiStatus } from '../conversation/tasks.ts';
import { dialogs, type ManageRequest } from '../state/dialogs.ts';
import { products } from '../state/products.ts';

/** Opens the management panel of an endpoint, or of the selected one. */
export function openManage({
  projectId = products.get().selectedId,
  ...how
}: Partial<ManageRequest> = {}): void {
  if (projectId) patch(dialogs, { goLive: false, manage: { projectId, ...how } });
}

export const openEnvSettings = (projectId?: string): void => openManage({ projectId, section: 'env' });
export const openLanguageSettings = (): void => openManage({ section: 'langs' });
export const publishWebsite = (projectId?: string): void => openManage({ projectId, autoPublish: true });

export function closeManage(): void {
  const { manage } = dialogs.get();
  if (!manage) return;
  patch(dialogs, { manage: undefined });
  refreshCloudStatus(manage.projectId);
  refreshAiStatus(manage.projectId);
}

export function showGoLive(goLive: boolean): void {
  patch(dialogs, { goLive });
  const { selectedId } = products.get();
  if (selectedId) refreshCloudStatus(selectedId);
}
