/*
 * Mounts the dialogs for restoring from the cloud and for sharing, as the dialogs store asks for
 * them. Each is loaded only when first drawn, and the Suspense around them shows nothing
 * meanwhile. Closing goes through the functions here, which clear the store and then refresh
 * whatever the dialog may have changed.
 */
import { lazy, Suspense } from 'react';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import { patch, useStore } from '../../ui/store.ts';
import { openNewProject } from '../products/open-new-project.ts';
import { closeProject, openProduct } from '../products/open-project.ts';
import { refreshProjects } from '../products/refresh-projects.ts';
import { dialogs } from '../state/dialogs.ts';
import { useEndpoint } from '../state/endpoint.ts';
import { productGroups, useSelectedEndpoint } from '../state/products.ts';
import { refreshRestorable } from './restore/restorable.ts';
import { refreshSyncStatus } from './sync/sync-status.ts';

/**
 * `lazy` wants a module with a default export, so the named component is wrapped as one.
 */
const CloudRestoreDialog = lazy(async () => ({
  default: (await import('./restore/cloud-restore-dialog.tsx')).CloudRestoreDialog,
}));
const ShareDialog = lazy(async () => ({ default: (await import('./sharing/share-dialog.tsx')).ShareDialog }));

function closeRestore(): void {
  patch(dialogs, { cloudRestore: undefined });
  refreshRestorable();
}

/**
 * The dialog closes only after the project has opened; if opening fails, it stays.
 */
async function openRestored(project: ProjectRecord): Promise<void> {
  await openNewProject(project);
  closeRestore();
}

/**
 * The id is passed in from the project that the dialog was drawn for, so the refresh concerns that
 * one.
 */
function closeShare(projectId: string): void {
  patch(dialogs, { shareOpen: false });
  refreshSyncStatus(projectId, true);
}

/**
 * The project is closed before the list is fetched, so the one just left doesn't stay open
 * meanwhile. The groups are read after the refresh, to pick the next product from the new list; if
 * there is none, nothing is opened.
 */
async function afterLeaving(): Promise<void> {
  patch(dialogs, { shareOpen: false });
  closeProject();
  await refreshProjects();
  const [next] = productGroups();
  if (next) await openProduct(next);
}

export function CloudDialogs() {
  const { cloudRestore, shareOpen } = useStore(dialogs);
  // The share dialog needs a selected endpoint besides its flag, so it vanishes when the selection
  // goes.
  const selected = useSelectedEndpoint();
  const status = useEndpoint('syncState');
  return (
    <Suspense>
      {cloudRestore && (
        <CloudRestoreDialog {...cloudRestore} onClose={closeRestore} onRestored={openRestored} />
      )}
      {shareOpen && selected && (
        <ShareDialog
          project={selected}
          status={status}
          onClose={() => closeShare(selected.id)}
          onLeft={afterLeaving}
        />
      )}
    </Suspense>
  );
}
