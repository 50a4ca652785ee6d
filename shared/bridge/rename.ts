import { renameChannels } from './channels.ts';
import { request } from './contract.ts';

export const rename = {
  renamePlan: request(renameChannels.plan, (request: unknown) => request).answers<unknown>(),
  renameStep: request(renameChannels.step, (request: unknown, step: unknown) => ({
    request,
    step,
  })).answers<unknown>(),
  renameCode: request(renameChannels.code, (request: unknown) => request).answers<unknown>(),
  renameApply: request(renameChannels.apply, (request: unknown) => request).answers<unknown>(),
  renameMemory: request(renameChannels.memory, (request: unknown) => request).answers<unknown>(),
  renameTaken: request(renameChannels.taken, (name: unknown, ownId: unknown) => ({
    name,
    ownId,
  })).answers<unknown>(),
};
