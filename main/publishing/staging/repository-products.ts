import type { RestorableEntry } from '../../../shared/bridge/areas/cloud.ts';
import type { CloudPublishSource } from '../../../shared/records/product-code.ts';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import type { CloudApp } from '../../../shared/records/publishing/cloud-app.ts';
import type { CloudClient } from '../../cloud/client.ts';
import { AppError, UserError } from '../../operations/errors.ts';
import type { ProjectSettings } from '../../projects/records/settings.ts';
import type { TakeLine } from '../../projects/running/run-logged.ts';
import { isClosed } from '../../repositories/link/access.ts';
import type { RepositoryProducts } from '../../sync/restore/cloud-products.ts';

export interface RepositoryProductParts {
  cloud: Pick<CloudClient, 'getApp'>;
  settings: Pick<ProjectSettings, 'update'>;
  restore(
    name: string,
    source: CloudPublishSource,
    log: TakeLine,
    signal: AbortSignal,
    token?: string,
  ): Promise<ProjectRecord>;
}

/** An app whose code the cloud keeps comes back from that copy instead. */
function restorableRepoApps(apps: readonly CloudApp[], known: ReadonlySet<string>): RestorableEntry[] {
  return apps.flatMap((app) => {
    const { id, name, slug, mode, publish_source: from } = app;
    const isHere = known.has(id) || known.has(app.local_project_id ?? id);
    if (isHere || app.source || app.status === 'archived' || from?.origin !== 'repo' || !from.url) return [];
    const [targets, publishedUrl] = [app.targets ?? [], app.published_url ?? null];
    return [{ kind: 'repo', appId: id, name, slug, mode, targets, publishedUrl, repoUrl: from.url }];
  });
}

export const repositoryProducts = ({
  cloud,
  settings,
  restore,
}: RepositoryProductParts): RepositoryProducts => {
  /** The apps whose repositories have let nobody in from here. */
  const closed = new Set<string>();
  return {
    list: (apps, known) =>
      restorableRepoApps(apps, known).map((entry) =>
        closed.has(entry.appId) ? { ...entry, needsToken: true } : entry,
      ),
    async restore({ appId, name }, { onLog, signal }, token) {
      const source = (await cloud.getApp(appId)).app.publish_source;
      if (!source?.url) throw new AppError('project.restoreNotFound');
      const project = await restore(name, source, onLog, signal, token).catch((error: unknown) => {
        if (error instanceof UserError && isClosed(error.cause)) closed.add(appId);
        throw error;
      });
      closed.delete(appId);
      await settings.update(project, { cloudAppId: appId });
      return project;
    },
  };
};
