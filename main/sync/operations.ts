import { cloud } from '../../shared/bridge/areas/cloud.ts';
import { sync as requests } from '../../shared/bridge/areas/sync.ts';
import type { RestoreStage } from '../../shared/records/session-event.ts';
import type { ChatHub } from '../agent/chat/hub.ts';
import type { RegisterHandler } from '../operations/registry.ts';
import type { CloudProducts } from './restore/cloud-products.ts';
import type { SyncService } from './service.ts';
import type { Sharing } from './sharing.ts';

export interface SyncOperations {
  handle: RegisterHandler;
  hub: Pick<ChatHub, 'emit'>;
  sync: SyncService;
  sharing: Sharing;
  cloudProducts: CloudProducts;
}

export function registerSyncOperations({ handle, hub, sync, sharing, cloudProducts }: SyncOperations): void {
  const logFor = (projectId: string) => (line: string) => hub.emit(projectId, { type: 'scaffold_log', line });

  handle(requests.syncStatus, (_page, { projectId, force }) => sync.status(projectId, force));
  handle(requests.syncPull, (_page, projectId) => sync.pull(projectId, logFor(projectId)));
  handle(requests.syncRetry, async (_page, projectId) => {
    await sync.upload(projectId);
    return sync.status(projectId, true);
  });
  handle(requests.syncGetEnabled, async () => (await sync.device.read()).enabled);
  handle(requests.syncSetEnabled, async (_page, on) => {
    await sync.device.setEnabled(on);
    if (on) await sync.scheduleAll();
    return on;
  });

  handle(requests.shareMembers, (_page, projectId) => sharing.members(projectId));
  handle(requests.shareInvite, (_page, { projectId, email }) => sharing.invite(projectId, email));
  handle(requests.shareRemove, (_page, { projectId, ...who }) => sharing.removeMember(projectId, who));
  handle(requests.shareInvites, () => sharing.invites());
  handle(requests.shareRespond, (_page, { id, action }) => sharing.respond(id, action));

  handle(cloud.restorableApps, () => cloudProducts.list());
  handle(cloud.deleteRestorable, (_page, appId) => cloudProducts.remove(appId));
  handle(cloud.restoreProject, (_page, appId, token) => {
    const onStage = (stage: RestoreStage) => hub.emit('new', { type: 'restore_progress', ...stage });
    return cloudProducts.restore(appId, { onLog: logFor('new'), onStage }, token);
  });
}
