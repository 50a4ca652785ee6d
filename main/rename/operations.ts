import { pathInside } from '../../common/files/path-inside.ts';
import { projects } from '../../shared/bridge/areas/projects.ts';
import { type RenameRequest, rename } from '../../shared/bridge/areas/release/rename.ts';
import type { ProjectRecord } from '../../shared/records/project.ts';
import { cutText } from '../../shared/text/cut-text.ts';
import type { CloudApps } from '../cloud/apps/ensure-cloud-app.ts';
import type { CloudClient } from '../cloud/client.ts';
import { AppError } from '../operations/errors.ts';
import type { RegisterHandler } from '../operations/registry.ts';
import { checkAppStoreName } from './app-store-name.ts';
import { applyNativeRename, previewNativeRename } from './native-rename.ts';
import { memoryFiles, rewriteRenameMemory } from './rename-memory.ts';
import { type RenameContext, renameProduct } from './rename-product.ts';

export interface RenameOperations extends RenameContext, Pick<CloudApps, 'appStoreId'> {
  handle: RegisterHandler;
  cloud: RenameContext['cloud'] & Pick<CloudClient, 'renamePlan' | 'renameStep'>;
  /** Fails for a project that is gone. */
  get(projectId: string): Promise<ProjectRecord>;
  isBusy(projectId: string): boolean;
  /** Makes a version of what `change` writes. */
  saving<T>(project: ProjectRecord, change: () => Promise<T>): Promise<T>;
  /** Its files have changed. */
  touched(project: ProjectRecord): void;
}

/** Answers how the agent renames a product. */
export function registerRenameHandlers(context: RenameOperations) {
  const { handle, cloud, get, isBusy, saving, touched } = context;

  const inCloud = async ({ projectId, from, store, short, changes = [] }: RenameRequest) => ({
    appId: await context.appStoreId(projectId),
    names: { from: from.slice(0, 6).map((name) => cutText(name, 60)), store, short, changes },
  });

  handle(projects.renameProject, async (_page, { projectId, name, strict }) =>
    renameProduct(context, await get(projectId), name, strict),
  );
  handle(rename.renamePlan, async (_page, asked) => {
    const { appId, names } = await inCloud(asked);
    return (await cloud.renamePlan(appId, names)).plan;
  });
  handle(rename.renameStep, async (_page, asked) => {
    const { appId, names } = await inCloud(asked);
    return (await cloud.renameStep(appId, asked.step, names)).result;
  });
  handle(rename.renameCode, async (_page, { projectId, from, short }) =>
    previewNativeRename(await appRootOf(await get(projectId)), from, short),
  );
  handle(rename.renameApply, async (_page, { projectId, from, short }) => {
    const project = await get(projectId);
    const root = await appRootOf(project);
    if (!short.trim()) throw new AppError('err.emptyName');
    if (isBusy(projectId)) throw new AppError('err.renameBusy');
    const written = await saving(project, () => applyNativeRename(root, from, short));
    touched(project);
    return written;
  });
  handle(rename.renameMemory, async (_page, asked) => {
    const project = await get(asked.projectId);
    if (isBusy(project.id)) return [...memoryFiles];
    const left = await rewriteRenameMemory(project.dir, asked.from, asked);
    touched(project);
    return left;
  });
  handle(rename.renameTaken, (_page, { name, ownId }) => checkAppStoreName(name, ownId));

  return (project: ProjectRecord, name: string) => renameProduct(context, project, name);
}

/** An existing product may keep its app in a folder below its own. */
const appRootOf = async ({ dir, source }: ProjectRecord): Promise<string> =>
  (source?.kind === 'publish' && (await pathInside(dir, source.appRoot))) || dir;
