import { velmora } from '../../ui/bridge.ts';
import { onWindowEvent } from '../../ui/hooks/window-events.ts';
import { patch, watch } from '../../ui/store.ts';
import { cloud } from '../state/cloud.ts';
import { dialogs } from '../state/dialogs.ts';
import { products, selectedEndpoint } from '../state/products.ts';
import { session, signedInUserId } from '../state/session.ts';
import { isWorking } from '../state/turns.ts';
import { refreshBackfill } from './backfill/repo-backfill.ts';
import { loadCloudHints, refreshRestorable } from './restore/restorable.ts';
import { refreshInvites } from './sharing/invites.ts';
import { refreshOwners } from './sharing/owners.ts';
import { refreshAllCloudStatuses, refreshCloudStatus, takePublished } from './status/cloud-status.ts';
import { refreshSyncStatus, watchSync } from './sync/sync-status.ts';

/** Keeps what the window knows of the cloud current. Answers how to stop. */
export function watchCloud(): () => void {
  window.addEventListener('focus', onFocus);
  const ends = [
    () => window.removeEventListener('focus', onFocus),
    watch(session, signedInUserId, onOtherUser),
    watch(products, ({ projects }) => projects.map(({ id }) => id).join(), onOtherProjects),
    velmora.onProjectChanged(refreshCloudStatus),
    velmora.onPublishEvent(takePublished),
    onWindowEvent('tova:release-changed', refreshCloudStatus),
    watchSync(),
  ];
  const userId = signedInUserId(session.get());
  if (userId) onOtherUser(userId); // the window may open with somebody signed in
  return () => {
    for (const end of ends) end();
  };
}

function refreshLists(): void {
  refreshRestorable();
  refreshInvites();
}

function onOtherUser(userId: string | undefined): void {
  const nothingKnown = { cloudStatus: {}, invites: [], restorableIds: [], restorableLoaded: false };
  patch(cloud, { ...nothingKnown, dismissedHints: undefined, hintError: undefined });
  refreshAllCloudStatuses();
  refreshOwners();
  refreshBackfill();
  const { selectedId } = products.get();
  if (selectedId) refreshSyncStatus(selectedId, true);
  if (!userId) return;
  loadCloudHints();
  refreshLists();
  if (dialogs.get().restoreAfterLogin) patch(dialogs, { restoreAfterLogin: false, cloudRestore: {} });
}

function onOtherProjects(): void {
  refreshAllCloudStatuses();
  refreshOwners();
  refreshBackfill();
  refreshLists();
}

function onFocus(): void {
  refreshLists();
  const selected = selectedEndpoint();
  if (!selected) return;
  refreshSyncStatus(selected.id, true);
  if (!isWorking(selected)) refreshCloudStatus(selected.id);
}
