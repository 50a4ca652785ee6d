/*
 * Describes the page's requests for starting and stopping a project's preview and for working with
 * a simulator.
 */
import { ipcChannels } from './channels.ts';
import { apart, request } from './contract.ts';

/**
 * `previewStart('p')` reaches its handler as two arguments, `'p'` and `undefined`. `simCapture`
 * takes only a `udid`, without the project that `simOpen` pairs with it.
 */
export const preview = {
  previewStart: request(ipcChannels.previewStart, (projectId: unknown, options: unknown) =>
    apart(projectId, options),
  ).answers<unknown>(),
  previewStop: request(ipcChannels.previewStop, (projectId: unknown) => projectId).answers<unknown>(),
  previewSnap: request(ipcChannels.previewSnap, (projectId: unknown) => projectId).answers<unknown>(),
  simStatus: request(ipcChannels.simStatus, (projectId: unknown) => projectId).answers<unknown>(),
  simOpen: request(ipcChannels.simOpen, (projectId: unknown, udid: unknown) => ({
    projectId,
    udid,
  })).answers<unknown>(),
  simCapture: request(ipcChannels.simCapture, (udid: unknown) => udid).answers<unknown>(),
};
