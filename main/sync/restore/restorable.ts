import { isUsableId } from '../../../shared/as-object.ts';
import type { RestorableEntry } from '../../../shared/bridge/areas/cloud.ts';
import type { CloudApp } from '../../../shared/records/publishing/cloud-app.ts';
import type { SyncRow } from '../../cloud/endpoints/sync.ts';
import { appText } from '../../settings/language.ts';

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

/** The kept code of published products, unless one of these ids of projects and apps stands for them already. */
export function publishedEntries(apps: readonly CloudApp[], known: ReadonlySet<string>): RestorableEntry[] {
  return apps.flatMap(({ id, name, slug, mode, targets, status, source, ...app }) => {
    if (!source || known.has(id) || known.has(app.local_project_id ?? id)) return [];
    return {
      kind: 'published',
      appId: id,
      name,
      slug,
      mode,
      targets: targets ?? [],
      publishedUrl: app.published_url ?? null,
      status: status === 'published' ? status : 'draft',
      source,
    };
  });
}
