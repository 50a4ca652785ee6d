import { app } from '../../shared/bridge/areas/app.ts';
import type { RegisterHandler } from '../operations/registry.ts';
import type { ToolchainManager } from './toolchain.ts';

export interface ToolchainOperations {
  handle: RegisterHandler;
  toolchain: ToolchainManager;
}

export function registerToolchainOperations({ handle, toolchain }: ToolchainOperations): void {
  handle(app.seedState, () => toolchain.seed());
  // The window hears of a failure through the state of the store.
  handle(app.seedRetry, () => toolchain.prepare().catch(() => {}));
}
