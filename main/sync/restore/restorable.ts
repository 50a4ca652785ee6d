import { isUsableId } from '../../../shared/as-object.ts';
import type { RestorableEntry } from '../../../shared/bridge/areas/cloud.ts';
import type { CloudApp } from '../../../shared/records/publishing/cloud-app.ts';
import type { SyncRow } from '../../cloud/endpoints/sync.ts';
import { mainBranch } from '../../git/branches/names.ts';
import { appText } from '../../settings/language.ts';
import type { ProjectCode } from './restore-project.ts';

export const syncPrefix = 'sync:';

/** Under its own id it is the same product for a computer that still has it, if only in the trash. */
export const ownIdOf = ({ local_project_id: id }: CloudApp): string | undefined =>
  id && isUsableId(id) ? id : undefined;

export function syncEntry(row: SyncRow, deviceId: string): RestorableEntry {
  const { name, slug, mode, rev, updated_at, file_count, bytes } = row;
  return {
    kind: 'sync',
    appId: `${syncPrefix}${row.project_id}`,
    name,
    slug,
    mode,
    targets: row.targets ?? [],
    publishedUrl: null,
    deviceName: row.device_id === deviceId ? appText('sync.thisDevice') : row.device_name,
    ownerName: row.role === 'editor' ? row.owner_name : undefined,
    source: { seq: rev, created_at: updated_at, file_count, bytes },
  };
}

/** Where a product's code comes from, if that is a repository. No copy of it tells. */
export function codeOf({ publish_source: from }: CloudApp): ProjectCode | undefined {
  if (from?.origin !== 'repo' || !from.url) return undefined;
  const { branch = mainBranch, ...source } = from;
  return { source, git: { url: source.url, branch } };
}

interface KnownIds {
  /** Of projects and apps that are here, or come back in another way. */
  known: ReadonlySet<string>;
  /** Of the apps whose repositories have let nobody in from here. */
  closed: ReadonlySet<string>;
}

/** Products that the cloud has an app of: first those whose code it keeps, then those that a repository has. */
export function appEntries(apps: readonly CloudApp[], { known, closed }: KnownIds): RestorableEntry[] {
  const missing = apps.filter(
    ({ id, local_project_id }) => !known.has(id) && !known.has(local_project_id ?? id),
  );
  const productOf = ({ id, name, slug, mode, targets, published_url }: CloudApp) => ({
    ...{ appId: id, name, slug, mode },
    ...{ targets: targets ?? [], publishedUrl: published_url ?? null },
  });
  const kept = missing.flatMap((app): RestorableEntry[] => {
    const { source, status } = app;
    if (!source) return [];
    const state = status === 'published' ? status : 'draft';
    return [{ kind: 'published', ...productOf(app), status: state, source }];
  });
  const linked = missing.flatMap((app): RestorableEntry[] => {
    const repoUrl = codeOf(app)?.git?.url;
    if (app.source || app.status === 'archived' || !repoUrl) return [];
    return [{ kind: 'repo', ...productOf(app), repoUrl, needsToken: closed.has(app.id) }];
  });
  return [...kept, ...linked];
}
