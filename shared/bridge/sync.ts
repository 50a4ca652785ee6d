import { ipcChannels } from './channels.ts';
import { event, request } from './contract.ts';

export const sync = {
  syncStatus: request(ipcChannels.syncStatus, (projectId: unknown, force: unknown) => ({
    projectId,
    force,
  })).answers<unknown>(),
  syncPull: request(ipcChannels.syncPull, (projectId: unknown) => projectId).answers<unknown>(),
  syncRetry: request(ipcChannels.syncRetry, (projectId: unknown) => projectId).answers<unknown>(),
  syncGetEnabled: request(ipcChannels.syncGetEnabled).answers<unknown>(),
  syncSetEnabled: request(ipcChannels.syncSetEnabled, (on: unknown) => on).answers<unknown>(),
  onSyncChanged: event<unknown>(ipcChannels.syncChanged),
  shareMembers: request(ipcChannels.shareMembers, (projectId: unknown) => projectId).answers<unknown>(),
  shareInvite: request(ipcChannels.shareInvite, (projectId: unknown, email: unknown) => ({
    projectId,
    email,
  })).answers<unknown>(),
  shareRemove: request(ipcChannels.shareRemove, (projectId: unknown, member: unknown) => ({
    projectId,
    member,
  })).answers<unknown>(),
  shareInvites: request(ipcChannels.shareInvites).answers<unknown>(),
  shareRespond: request(ipcChannels.shareRespond, (id: unknown, action: unknown) => ({
    id,
    action,
  })).answers<unknown>(),
};
