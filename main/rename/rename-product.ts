import { findProduct } from '../../shared/products/products.ts';
import type { ProjectRecord } from '../../shared/records/project.ts';
import { cutText } from '../../shared/text/cut-text.ts';
import type { CloudApps } from '../cloud/apps/ensure-cloud-app.ts';
import type { CloudClient } from '../cloud/client.ts';
import { isNameRefused } from '../cloud/endpoints/apps.ts';
import { AppError } from '../operations/errors.ts';

export interface RenameContext extends Pick<CloudApps, 'cloudAppIdOf' | 'whileNaming'> {
  /** All projects. */
  list(): Promise<ProjectRecord[]>;
  cloud: Pick<CloudClient, 'getApp' | 'renameApp'>;
  loggedIn(): boolean;
  /** With `desk` an app also changes its name under the icon. */
  rename(project: ProjectRecord, name: string, options: { desk: boolean }): Promise<ProjectRecord>;
  /** Notes the name that its copy has. Where nothing can be noted, this fails before anything has the new one. */
  renaming(project: ProjectRecord): Promise<unknown>;
  /** `isTold`: the cloud's app has the new name, too. */
  renamed(record: ProjectRecord, isTold: boolean): Promise<void>;
}

/** Renames all sides of the product. With `strict` they keep their names unless the cloud has taken the new one. */
export async function renameProduct(
  context: RenameContext,
  project: ProjectRecord,
  given: string,
  strict = false,
): Promise<ProjectRecord> {
  const name = cutText(given.trim(), 60);
  if (!name) throw new AppError('err.emptyName');
  const endpoints = (await findProduct(context, project.id))?.endpoints ?? [project];
  const ids = endpoints.map(({ id }) => id);
  const renamed = await context.whileNaming(ids, () => renameSides(context, endpoints, name, strict));
  return renamed.find(({ id }) => id === project.id) ?? project;
}

async function renameSides(
  context: RenameContext,
  endpoints: readonly ProjectRecord[],
  name: string,
  strict: boolean,
): Promise<ProjectRecord[]> {
  const sides = await Promise.all(
    endpoints.map(async (side) => {
      const appId = await context.cloudAppIdOf(side.id);
      return { side, appId, desk: await desktopNameFollows(context, appId) };
    }),
  );
  for (const { side } of sides) await context.renaming(side);
  const told = new Set<string | null>();
  for (const { appId } of sides) {
    if (!appId || !(strict || context.loggedIn())) continue;
    try {
      await context.cloud.renameApp(appId, name);
      told.add(appId);
    } catch (error) {
      if (strict || isNameRefused(error)) throw error;
      console.warn('[projects] 云端改名失败', error);
    }
  }
  const renamed: ProjectRecord[] = [];
  for (const { side, appId, desk } of sides) {
    const record = await context.rename(side, name, { desk });
    await context.renamed(record, told.has(appId));
    renamed.push(record);
  }
  return renamed;
}

/** An app that a store knows, or may know, keeps its name under the icon until the stores are told too. */
async function desktopNameFollows(
  { cloud, loggedIn }: RenameContext,
  appId: string | null,
): Promise<boolean> {
  if (!appId) return true;
  if (!loggedIn()) return false;
  return cloud.getApp(appId).then(
    ({ app }) => !app.asc_app_id && app.stage !== 'internal' && app.stage !== 'store',
    () => false,
  );
}
