import { join } from 'node:path';
import { after } from '../../../common/waiting/sleep.ts';
import type { Application } from '../../../desktop/application.ts';
import { app } from '../../../shared/bridge/areas/app.ts';
import { registerToolchainOperations } from '../../toolchain/operations.ts';
import { createToolchain, type ToolchainManager } from '../../toolchain/toolchain.ts';
import type { House, Shell } from '../shell.ts';

export const templatesFolder = ({ packaged, folders }: Application) =>
  packaged ? join(folders.resources, 'templates') : join(folders.program, 'packages', 'templates');

export async function findToolchain({ application }: Shell): Promise<ToolchainManager> {
  const toolchain = await createToolchain({
    ...application.folders,
    templates: templatesFolder(application),
  });
  console.log('[runtime]', toolchain.describe());
  return toolchain;
}

/** The store of packages fills beside everything else; a new project waits for it if it must. */
export function offerToolchain(
  { registry, window }: House,
  { toolchain }: { toolchain: ToolchainManager },
): void {
  toolchain.onSeed((state) => window.push(app.onSeedState, state));
  registerToolchainOperations({ handle: registry.registerDirect, toolchain });
  after(3_000, () => {
    toolchain.prepare().catch((error: unknown) => console.warn('[runtime] 离线依赖包准备失败', error));
  });
}
