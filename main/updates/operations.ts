import { app } from '../../shared/bridge/areas/app.ts';
import type { RegisterHandler } from '../operations/registry.ts';
import type { Updater } from './updater.ts';

export interface UpdateOperations {
  handle: RegisterHandler;
  updater: Updater;
}

export function registerUpdateIpc({ handle, updater }: UpdateOperations): void {
  handle(app.updateState, () => updater.state());
  handle(app.updateInstall, () => updater.install());
  handle(app.updateDownload, () => updater.download());
  handle(app.updateCheck, () => updater.checkQuiet());
  handle(app.updateCancel, () => updater.cancel());
  handle(app.updateMoveToApps, () => updater.moveToApps());
}
