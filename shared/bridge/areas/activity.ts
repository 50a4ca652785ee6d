import { remoteActivityChannels } from '../channels.ts';
import { request } from '../contract.ts';

/** Something that happened to the product outside this computer. */
export interface RemoteActivity {
  id: string;
  at: string;
  source: string;
  title: string;
  detail: string;
  state: 'ok' | 'failed' | 'running';
  error?: string;
}

export const activity = {
  remoteActivity: request(remoteActivityChannels.list, (projectId: string) => projectId).answers<
    RemoteActivity[]
  >(),
};
