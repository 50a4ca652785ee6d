import type { ProjectRecord } from '../../shared/records/project.ts';
import { cutText } from '../../shared/text/cut-text.ts';
import type { CloudApps } from '../cloud/apps/ensure-cloud-app.ts';
import type { CloudClient } from '../cloud/client.ts';
import { AppError, CloudError } from '../operations/errors.ts';

export interface RenameContext extends Pick<CloudApps, 'cloudAppIdOf'> {
  cloud: Pick<CloudClient, 'getApp' | 'renameApp'>;
  loggedIn(): boolean;
  /** With `desk` an app also changes its name under the icon. */
  rename(project: ProjectRecord, name: string, options: { desk: boolean }): Promise<ProjectRecord>;
  renamed(record: ProjectRecord, oldName: string): Promise<void>;
}

/** With `strict` the project keeps its name unless the cloud has taken the new one. */
export async function renameProduct(
  context: RenameContext,
  project: ProjectRecord,
  given: string,
  strict = false,
): Promise<ProjectRecord> {
  const name = cutText(given.trim(), 60);
  if (!name) throw new AppError('err.emptyName');
  const appId = await context.cloudAppIdOf(project.id);
  const desk = await desktopNameFollows(context, appId);
  if (appId && (strict || context.loggedIn())) {
    await context.cloud.renameApp(appId, name).catch((error: unknown) => {
      if (strict || isRefusal(error)) throw error;
      console.warn('[projects] 云端改名失败', error);
    });
  }
  const record = await context.rename(project, name, { desk });
  await context.renamed(record, project.name);
  return record;
}

const isRefusal = (error: unknown) => error instanceof CloudError && [400, 403, 409].includes(error.status);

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
