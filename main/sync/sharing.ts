import { objectsOf } from '../../common/formats/json-shape.ts';
import { fieldOf, textOrEmpty } from '../../shared/as-object.ts';
import type { ShareInvite, ShareMembers, ShareTarget } from '../../shared/bridge/areas/sync.ts';
import type { FetchAvatar } from '../account/avatar.ts';
import type { CloudApps } from '../cloud/apps/ensure-cloud-app.ts';
import type { CloudMembers } from '../cloud/endpoints/sync.ts';
import { AppError } from '../operations/errors.ts';
import type { SyncParts } from './parts.ts';
import type { SyncService } from './service.ts';

export interface SharingParts extends SyncParts, Pick<CloudApps, 'ensureCloudApp'> {
  fetchAvatar: FetchAvatar;
}

export type Sharing = ReturnType<typeof makeSharing>;

/** The people of a project, and the invitations to this person. */
export function makeSharing(parts: SharingParts, sync: SyncService) {
  const { cloud, session, projects, hub, fetchAvatar, notify } = parts;

  async function members(projectId: string): Promise<ShareMembers> {
    const known: CloudMembers = await cloud.members(projectId);
    const pictured = known.members.map(async (member) => ({
      ...member,
      avatar: await fetchAvatar(member.avatar_url),
    }));
    return { ...known, members: await Promise.all(pictured) };
  }

  function changed(projectId: string): Promise<ShareMembers> {
    sync.rows.drop();
    notify(projectId);
    return members(projectId);
  }

  return {
    members,

    /** The cloud gets the newest version first, with the app whose variables the members' previews need. */
    async invite(projectId: string, email: string): Promise<ShareMembers> {
      const project = await projects.require(projectId);
      if (!(await hub.hasWorkedOn(project))) throw new AppError('share.needWork');
      await parts.ensureCloudApp(projectId);
      await sync.rows.list(true); // the upload goes by what the cloud has now
      const failure = await sync.upload(projectId, { force: true });
      if (failure) throw failure;
      await cloud.invite(projectId, email);
      return changed(projectId);
    },

    async removeMember(projectId: string, who: ShareTarget): Promise<ShareMembers> {
      await cloud.removeMember(projectId, who);
      return changed(projectId);
    },

    async invites(): Promise<ShareInvite[]> {
      const answer = session.isLoggedIn() && (await cloud.myInvites());
      // Every start draws them: one without its fields would leave nothing but an error in the window.
      return objectsOf(fieldOf(answer, 'invites')).flatMap(({ id, inviter_name, project_name }) =>
        typeof id === 'string'
          ? { id, inviter_name: textOrEmpty(inviter_name), project_name: textOrEmpty(project_name) }
          : [],
      );
    },

    /** Answers the project that can be restored now. */
    async respond(inviteId: string, action: 'accept' | 'decline'): Promise<string | null> {
      const { result } = await cloud.respondInvite(inviteId, action);
      sync.rows.drop();
      return result?.project_id ?? null;
    },
  };
}
