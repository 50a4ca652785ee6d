import { remoteActivityChannels } from './channels.ts';
import { request } from './contract.ts';

export const activity = {
  remoteActivity: request(remoteActivityChannels.list, (projectId: unknown) => projectId).answers<unknown>(),
};
