import type { ShareInvite, ShareMembers, ShareRole, ShareTarget } from '../../../shared/bridge/areas/sync.ts';
import type { EndpointMode, WebFormat } from '../../../shared/records/project.ts';
import type { UploadSlot } from './publishing.ts';
import { at, type CloudRequest, post, remove } from './request.ts';

/** The cloud's copy of a project, as one of its people sees it. */
export interface SyncRow {
  project_id: string;
  rev: number;
  device_id: string;
  device_name: string;
  updated_at: string;
  name: string;
  slug: string;
  mode: EndpointMode;
  targets?: WebFormat[] | null;
  app_id?: string | null;
  file_count: number;
  bytes: number;
  role: ShareRole;
  owner_name: string;
  owner_avatar?: string | null;
  member_count: number;
  invite_count: number;
  /** Who is at work on it; `device` is the id of their computer. */
  lock?: { name: string; user_id: string; device: string; expires_at: string } | null;
}

export interface SyncCommit {
  upload_id: string;
  base_rev: number;
  device_id: string;
  device_name: string;
  name: string;
  slug: string;
  mode: EndpointMode;
  targets: WebFormat[];
  app_id?: string;
  git_sha?: string;
  file_count: number;
}

/** Members as the cloud lists them; their pictures are addresses. */
export type CloudMembers = Omit<ShareMembers, 'members'> & {
  members: Omit<ShareMembers['members'][number], 'avatar'>[];
};

export const syncEndpoints = (request: CloudRequest) => ({
  listSyncs: () => request<{ syncs: SyncRow[] }>('/api/sync'),
  getSync: (projectId: string) => request<{ sync: SyncRow; url: string }>(at`/api/sync/${projectId}`),
  syncMeta: (projectId: string) => request<{ sync: SyncRow }>(at`/api/sync/${projectId}?meta=1`),
  beginSync: (projectId: string) =>
    request<{ upload: UploadSlot }>(at`/api/sync/${projectId}`, post({ action: 'begin' })),
  commitSync: (projectId: string, fields: SyncCommit) =>
    request<{ sync: SyncRow }>(at`/api/sync/${projectId}`, post({ action: 'commit', ...fields })),
  removeSync: (projectId: string) => request(at`/api/sync/${projectId}`, remove()),
  syncLock: (projectId: string, action: 'acquire' | 'release', deviceId: string) =>
    request(at`/api/sync/${projectId}/lock`, post({ action, device_id: deviceId })),

  members: (projectId: string) => request<CloudMembers>(at`/api/sync/${projectId}/members`),
  invite: (projectId: string, email: string) =>
    request<CloudMembers>(at`/api/sync/${projectId}/members`, post({ email })),
  removeMember: (projectId: string, who: ShareTarget) =>
    request<CloudMembers>(at`/api/sync/${projectId}/members`, remove(who)),
  myInvites: () => request<{ invites: ShareInvite[] }>('/api/sync/invites'),
  respondInvite: (inviteId: string, action: 'accept' | 'decline') =>
    request<{ result?: { project_id: string } | null }>(at`/api/sync/invites/${inviteId}`, post({ action })),
});
