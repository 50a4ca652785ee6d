import type { RestorableEntry } from '../../../shared/bridge/areas/cloud.ts';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import type { CloudApp } from '../../../shared/records/publishing/cloud-app.ts';
import { mainBranch } from '../../git/branches/names.ts';
import { AppError, UserError } from '../../operations/errors.ts';
import type { ProjectSettings } from '../../projects/records/settings.ts';
import type { TakeLine } from '../../projects/running/run-logged.ts';
import { isClosed } from '../../repositories/link/access.ts';
import type { RepositoryProducts } from '../../sync/restore/cloud-products.ts';
import { ownIdOf } from '../../sync/restore/restorable.ts';
import type { RepositoryProduct } from './restore-from-repo.ts';

export interface RepositoryProductParts {
  settings: Pick<ProjectSettings, 'update'>;
  restore(
    product: RepositoryProduct,
    log: TakeLine,
    signal: AbortSignal,
    token?: string,
  ): Promise<ProjectRecord>;
  catchUp(project: ProjectRecord): Promise<unknown>;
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
  settings,
  restore,
  catchUp,
}: RepositoryProductParts): RepositoryProducts => {
  /** The apps whose repositories have let nobody in from here. */
  const closed = new Set<string>();
  return {
    list: (apps, known) =>
      restorableRepoApps(apps, known).map((entry) =>
        closed.has(entry.appId) ? { ...entry, needsToken: true } : entry,
      ),
    async restore(app, { onLog, signal }, token) {
      const { id: appId, name, publish_source: source } = app;
      if (!source?.url) throw new AppError('project.restoreNotFound');
      const product = { id: ownIdOf(app), name, source };
      const project = await restore(product, onLog, signal, token).catch((error: unknown) => {
        if (error instanceof UserError && isClosed(error.cause)) closed.add(appId);
        throw error;
      });
      closed.delete(appId);
      await settings.update(project, { cloudAppId: appId });
      return project;
    },
    codeOf({ publish_source: from }) {
      if (from?.origin !== 'repo' || !from.url) return undefined;
      const { branch = mainBranch, ...source } = from;
      return { source, git: { url: source.url, branch } };
    },
    catchUp,
  };
};
