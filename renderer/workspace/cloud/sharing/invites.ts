import type { ShareInvite } from '../../../../shared/bridge/sync.ts';
import { velmora } from '../../../common/bridge.ts';
import { friendlyError } from '../../../common/errors/friendly-error.ts';
import { patch } from '../../../common/store.ts';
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

/** Joining brings the project onto this computer at once. */
export async function respondInvite(invite: ShareInvite, action: 'accept' | 'decline'): Promise<void> {
  patch(cloud, { respondingInvite: { id: invite.id, action } });
  try {
    const projectId = await velmora.shareRespond(invite.id, action);
    const autoRestore = { appId: `sync:${projectId}`, name: invite.project_name };
    // Who is invited back may still have the copy.
    if (projectId && findProject(projectId)) refreshSyncStatus(projectId, true);
    else if (projectId) patch(dialogs, { cloudRestore: { autoRestore } });
  } catch (failure) {
    patch(cloud, { sidebarNotice: friendlyError(failure) });
  }
  await Promise.all([refreshInvites(), refreshRestorable()]);
  patch(cloud, { respondingInvite: undefined });
}
