import type { ShareInvite } from '../../../../shared/bridge/areas/sync.ts';
import { workspaceMessages } from '../../../messages/workspace/workspace-messages.ts';
import { restoreDeletedProject } from '../../../trash/restore-deleted-project.ts';
import { velmora } from '../../../ui/bridge.ts';
import { friendlyError } from '../../../ui/errors/friendly-error.ts';
import { currentT } from '../../../ui/language/locale.ts';
import { confirm } from '../../../ui/modal/confirm.tsx';
import { patch } from '../../../ui/store.ts';
import { cloud } from '../../state/cloud.ts';
import { dialogs } from '../../state/dialogs.ts';
import { findProject } from '../../state/products.ts';
import { isSignedIn, session } from '../../state/session.ts';
import { refreshRestorable, takeForSameUser } from '../restore/restorable.ts';
import { refreshSyncStatus } from '../sync/sync-status.ts';

export async function refreshInvites(): Promise<void> {
  if (!isSignedIn(session.get())) return;
  await takeForSameUser(async () => ({
    invites: await velmora.shareInvites().catch(() => cloud.get().invites),
  }));
}

/** Joining brings the project onto this computer at once, and its preview runs what the others have written. */
export async function respondInvite(invite: ShareInvite, action: 'accept' | 'decline'): Promise<void> {
  if (action === 'accept' && !(await trusts(invite))) return;
  patch(cloud, { respondingInvite: { id: invite.id, action } });
  try {
    const projectId = await velmora.shareRespond(invite.id, action);
    if (projectId) await fetchJoined(projectId, invite.project_name);
  } catch (failure) {
    patch(cloud, { sidebarNotice: friendlyError(failure) });
  }
  await Promise.all([refreshInvites(), refreshRestorable()]);
  patch(cloud, { respondingInvite: undefined });
}

function trusts({ inviter_name: name, project_name: project }: ShareInvite): Promise<boolean> {
  const t = currentT(workspaceMessages);
  return confirm({
    title: t('share.joinTitle', { name, project }),
    body: t('share.joinBody', { name }),
    ok: t('share.join'),
  });
}

/** Who is invited back may still have their copy, if only in the trash. */
async function fetchJoined(projectId: string, name: string): Promise<void> {
  if (findProject(projectId)) return refreshSyncStatus(projectId, true);
  const deleted = await velmora.deletedProjects();
  if (deleted.some(({ id }) => id === projectId)) await restoreDeletedProject(projectId);
  else patch(dialogs, { cloudRestore: { autoRestore: { appId: `sync:${projectId}`, name } } });
}
