/*
 * Finds the projects without a repository and has repositories created for them once the person
 * agrees. The backfill store holds what is pending, what was dismissed and whether a run is on. A
 * run reports its outcome as the sidebar notice of the cloud store and then fetches the pending
 * list again. Dismissals are also written to local storage and read back when the module loads.
 */
import type { BackfillResult } from '../../../../shared/bridge/areas/git.ts';
import { workspaceMessages } from '../../../messages/workspace/workspace-messages.ts';
import { velmora } from '../../../ui/bridge.ts';
import { friendlyError } from '../../../ui/errors/friendly-error.ts';
import { readStoredList, writeStored } from '../../../ui/hooks/stored.ts';
import { listed } from '../../../ui/labels/listed.ts';
import { currentT } from '../../../ui/language/locale.ts';
import { confirm } from '../../../ui/modal/confirm.tsx';
import { makeStore, patch } from '../../../ui/store.ts';
import { refreshProjects } from '../../products/refresh-projects.ts';
import { cloud } from '../../state/cloud.ts';
import { session, signedInUserId } from '../../state/session.ts';

const dismissedKey = 'tova-repo-backfill-dismissed';

interface BackfillState {
  /** The projects that have something to keep and no repository. */
  pending: readonly { id: string; name: string }[];
  /** Those that the sidebar no longer mentions. */
  dismissed: readonly string[];
  /**
   * Set only once the person has agreed, and kept until the outcome is in the sidebar.
   */
  running: boolean;
}

export const backfill = makeStore<BackfillState>({
  pending: [],
  dismissed: readStoredList(dismissedKey),
  running: false,
});

export async function refreshBackfill(): Promise<void> {
  const userId = signedInUserId(session.get());
  // Signed out, the list becomes empty; a failed request gives undefined instead, which leaves the
  // former list standing.
  const pending = userId ? await velmora.gitBackfillList().catch(() => undefined) : [];
  // The user may have changed during the request, and one account's projects must not appear under
  // another.
  if (pending && signedInUserId(session.get()) === userId) patch(backfill, { pending });
}

export function dismissBackfill(): void {
  const now = backfill.get();
  // Everything pending is added, through a Set so that an id dismissed earlier isn't listed twice.
  const dismissed = [...new Set([...now.dismissed, ...now.pending.map(({ id }) => id)])];
  patch(backfill, { dismissed });
  // Storage keeps the 200 latest ids, so it can't grow without end; the store keeps them all until
  // the app is loaded again.
  writeStored(dismissedKey, JSON.stringify(dismissed.slice(-200)));
}

/**
 * Without an argument all pending projects are taken, dismissed ones included.
 */
export async function runRepoBackfill(projects = backfill.get().pending): Promise<void> {
  if (projects.length === 0 || backfill.get().running) return;
  const t = currentT(workspaceMessages);
  const agreed = await confirm({
    title: t('repoBackfill.title', { count: projects.length }),
    body: t('repoBackfill.body', { names: listed(projects.map(({ name }) => name)) }),
    ok: t('repoBackfill.ok'),
  });
  if (!agreed) return;
  patch(backfill, { running: true });
  patch(cloud, { sidebarNotice: undefined });
  // A rejected call becomes a readable notice as well, so the lines below still run and `running`
  // is cleared after a failure too.
  const sidebarNotice = await velmora
    .gitBackfillRun(projects.map(({ id }) => id))
    .then(outcomeText, friendlyError);
  patch(cloud, { sidebarNotice });
  patch(backfill, { running: false });
  // Only now do projects that have just got a repository leave the pending list.
  await Promise.all([refreshBackfill(), refreshProjects()]);
}

/**
 * A stopped run comes first, whatever else it holds. Otherwise 2 created and 1 failed read as
 * partial, and 0 created and 1 failed as failed.
 */
function outcomeText(result: BackfillResult): string {
  const t = currentT(workspaceMessages);
  const done = result.created.length;
  if (result.stopped) return t('repoBackfill.stopped', { done, reason: result.stopped });
  if (result.failed.length === 0) return t('repoBackfill.done', { done });
  const failed = result.failed.map(({ name, message }) => `${name}:${message}`).join(';');
  return t(done ? 'repoBackfill.partial' : 'repoBackfill.failed', { done, failed });
}
