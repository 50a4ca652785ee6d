import type { SyncStatus } from '../../shared/bridge/areas/sync.ts';
import type { ChatSettings, CloudTies } from '../../shared/records/project.ts';
import type { SyncRow } from '../cloud/endpoints/sync.ts';
import type { SyncDevice } from './device.ts';
import { isShared } from './rows.ts';

/** The cloud has taken an upload of this computer whose answer never arrived. */
export const isOwnLostUpload = (row: SyncRow, deviceId: string, syncRev = 0): boolean =>
  row.device_id === deviceId && row.rev === syncRev + 1;

export const isBehind = (row: SyncRow, deviceId: string, syncRev = 0): boolean =>
  row.rev > syncRev && !isOwnLostUpload(row, deviceId, syncRev);

/** What a member's copy keeps of its owner, and nothing of one's own product. */
export const ownerOf = ({ role, owner_name, owner_avatar }: SyncRow): CloudTies =>
  role === 'editor'
    ? { sharedFrom: owner_name || '?', sharedFromAvatar: owner_avatar ?? undefined, shareEnded: undefined }
    : { sharedFrom: undefined, sharedFromAvatar: undefined, shareEnded: undefined };

export interface SyncFacts {
  row: SyncRow | undefined;
  settings: Pick<ChatSettings, 'sharedFrom' | 'syncRev'>;
  device: SyncDevice;
  userId: string;
  /** Of the last upload. */
  error?: string;
}

export function statusOf({ row, settings, device, userId, error }: SyncFacts): SyncStatus {
  const { sharedFrom, syncRev } = settings;
  const resting = { sharedFrom, enabled: device.enabled, remote: null, behind: false };
  if (sharedFrom && !row) return { ...resting, collaboration: 'removed', removed: true };
  const collaboration = row?.role ?? 'owner';
  if (!device.enabled && !isShared(row)) return { ...resting, collaboration };
  if (!row) return { ...resting, collaboration, error };
  const { rev, lock } = row;
  const turn = lock && {
    name: lock.name,
    mine: lock.user_id === userId && lock.device === device.id,
    expiresAt: lock.expires_at,
  };
  const shared = {
    role: row.role,
    ownerName: row.owner_name,
    memberCount: row.member_count,
    lock: turn ?? null,
  };
  return {
    ...resting,
    collaboration,
    error,
    remote: {
      rev,
      deviceName: row.device_name,
      updatedAt: row.updated_at,
      fromThisDevice: row.device_id === device.id,
    },
    behind: isBehind(row, device.id, syncRev),
    shared: isShared(row) ? shared : undefined,
  };
}
