import type { ProjectRecord } from '../../records/project.ts';
import { ipcChannels } from '../channels.ts';
import { event, request } from '../contract.ts';

export type ShareRole = 'owner' | 'editor';

export interface SyncStatus {
  /** Projects of this computer are kept in the cloud. */
  enabled: boolean;
  /** The cloud's copy. */
  remote: { rev: number; deviceName: string; updatedAt: string; fromThisDevice: boolean } | null;
  /** Another computer has uploaded something newer. */
  behind: boolean;
  /** What came last needs packages that aren't installed yet. */
  lacksPackages?: boolean;
  /** Why the last upload failed. */
  error?: string;
  /** The error is written for the person; any other the window puts into plain words. */
  errorForUser?: boolean;
  /** `removed`: the project was shared with this person and no longer is. */
  collaboration: ShareRole | 'removed' | 'unknown';
  /** Why the cloud couldn't be asked. */
  collaborationError?: string;
  shared?: SharedProject;
  /** The owner's name, on a copy of somebody else's project. */
  sharedFrom?: string;
  removed?: true;
}

export interface SharedProject {
  role: ShareRole;
  ownerName: string;
  memberCount: number;
  /** Who is at work on it: only one person's turn runs at a time. */
  lock: { name: string; mine: boolean; expiresAt: string } | null;
}

export interface ShareMembers {
  /** The asking person's own. */
  role: ShareRole;
  members: ShareMember[];
  invites: { id: string; email: string; registered: boolean }[];
}

export interface ShareMember {
  user_id: string;
  name: string;
  email: string;
  role: ShareRole;
  avatar_url?: string;
  /** The picture as a data address. */
  avatar: string | null;
}

/** A member, or somebody who has not accepted yet. */
export type ShareTarget = { user_id: string } | { invite_id: string };

/** An invitation to this person. */
export interface ShareInvite {
  id: string;
  inviter_name: string;
  project_name: string;
}

export const sync = {
  /** With `force` the cloud is asked afresh. */
  syncStatus: request(ipcChannels.syncStatus, (projectId: string, force?: boolean) => ({
    projectId,
    force,
  })).answers<SyncStatus>(),
  syncPull: request(ipcChannels.syncPull, (projectId: string) => projectId).answers<ProjectRecord>(),
  syncRetry: request(ipcChannels.syncRetry, (projectId: string) => projectId).answers<SyncStatus>(),
  syncGetEnabled: request(ipcChannels.syncGetEnabled).answers<boolean>(),
  syncSetEnabled: request(ipcChannels.syncSetEnabled, (on: boolean) => on).answers<boolean>(),
  /** Tells the id of the project. */
  onSyncChanged: event<string>(ipcChannels.syncChanged),
  shareMembers: request(ipcChannels.shareMembers, (projectId: string) => projectId).answers<ShareMembers>(),
  shareInvite: request(ipcChannels.shareInvite, (projectId: string, email: string) => ({
    projectId,
    email,
  })).answers<ShareMembers>(),
  shareRemove: request(ipcChannels.shareRemove, (projectId: string, member: ShareTarget) => ({
    ...member,
    projectId,
  })).answers<ShareMembers>(),
  shareInvites: request(ipcChannels.shareInvites).answers<ShareInvite[]>(),
  /** The id of the project that can now be restored, if any. */
  shareRespond: request(ipcChannels.shareRespond, (id: string, action: 'accept' | 'decline') => ({
    id,
    action,
  })).answers<string | null>(),
};
