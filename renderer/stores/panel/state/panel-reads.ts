import type { PublishEvent } from '../../../../shared/records/publishing/publishing.ts';
import type { PendingSubmission } from '../../../../shared/records/publishing/submission.ts';
import { velmora } from '../../../common/bridge.ts';
import { friendlyError } from '../../../common/errors/friendly-error.ts';
import { patch, type Store } from '../../../common/store.ts';
import { workOf } from '../../../publishing/board/state/board-work.ts';
import { autoSubmitOf, blockOf, endsBlock, isAutoSubmitWaiting, type PanelState } from './panel-state.ts';

export const replacing = <Item extends { id: string }>(list: readonly Item[] = [], item: Item): Item[] =>
  list.map((one) => (one.id === item.id ? item : one));

function fromPending(pending: PendingSubmission | null): Partial<PanelState> {
  return {
    blocked: blockOf(pending),
    auto: autoSubmitOf(pending),
    preparing: pending?.preparing === true,
    ...(pending?.preparing === false && { error: friendlyError(pending.error) }),
  };
}

/** How the panel learns where things stand. The polls throw when they fail, and are simply asked again. */
export function panelReads(projectId: string, store: Store<PanelState>) {
  const set = (fields: Partial<PanelState>) => patch(store, fields);

  async function loadCredentials() {
    set({ credentialsError: '' });
    try {
      set({ credentials: await velmora.storeCredList() });
      // What was known stays when it can't be read: the cloud holds an app to its account anyway.
      const detail = await velmora.cloudAppGet(projectId).catch(() => undefined);
      if (detail) set({ appleAccount: detail.appleAccount });
    } catch (failure) {
      set({ credentialsError: friendlyError(failure) });
    }
  }

  async function readAccess(): Promise<NonNullable<PanelState['access']>> {
    try {
      const status = await velmora.syncStatus(projectId, true);
      return { role: status.collaboration, owner: status.sharedFrom, error: status.collaborationError };
    } catch (failure) {
      return { role: 'unknown', error: friendlyError(failure) };
    }
  }

  async function reloadLists() {
    const [builds, submissions] = await Promise.all([
      velmora.buildList(projectId),
      velmora.submitList(projectId),
    ]);
    set({ builds, submissions });
  }

  async function load() {
    set({ access: undefined, builds: undefined, error: '' });
    const access = await readAccess();
    const isOwner = access.role === 'owner';
    if (!isOwner && access.role !== 'editor') return set({ access, builds: [] });
    set({ access });
    if (isOwner) loadCredentials();
    const [builds, submissions, pending] = await Promise.all([
      velmora.buildList(projectId).catch((failure) => set({ error: friendlyError(failure) })),
      velmora.submitList(projectId).catch(() => []),
      isOwner ? velmora.submitPending(projectId).catch(() => null) : null,
    ]);
    set({ builds: builds ?? [], submissions, ...fromPending(pending) });
  }

  return {
    load,
    loadCredentials,

    /** After a change elsewhere in the window, such as an account connected in a second panel. */
    async catchUp() {
      if (store.get().access?.role === 'owner') loadCredentials();
      await reloadLists().catch(() => {}); // what is shown stays
    },

    /** While the cloud is out of reach, the panel goes on saying so without a flicker. */
    async pollAccess() {
      if ((await readAccess()).role !== 'unknown') await load();
    },

    async applyPublishEvent(event: PublishEvent) {
      if (!event.finished) return set({ publishing: event });
      // The board tells itself how its own builds end.
      const isBoards = workOf(projectId).running.some(({ busy }) => busy === 'build');
      if (event.error && !isBoards) set({ error: event.error });
      const builds = await velmora.buildList(projectId).catch(() => undefined); // the list in hand stays
      set({ publishing: undefined, ...(builds && { builds }) });
    },

    async pollBuild(id: string) {
      const build = await velmora.buildGet(projectId, id);
      set({ builds: replacing(store.get().builds, build) });
    },

    async pollSubmission(id: string) {
      const submission = await velmora.submitGet(projectId, id);
      set({ submissions: replacing(store.get().submissions, submission) });
    },

    async pollSubmissions() {
      set({ submissions: await velmora.submitList(projectId) });
    },

    /** Follows a submission that is being prepared, or that waits for its build. */
    async pollPending() {
      const pending = await velmora.submitPending(projectId);
      if (pending?.preparing || (!store.get().preparing && isAutoSubmitWaiting(autoSubmitOf(pending))))
        return;
      await reloadLists();
      set(fromPending(pending));
    },

    async pollBlock(seenAt: number) {
      const submissions = await velmora.submitList(projectId);
      const { blocked } = store.get();
      if (blocked && endsBlock(blocked, submissions, seenAt)) {
        set({ submissions, blocked: undefined });
        await velmora.submitCancelAuto(projectId);
      } else if (blocked?.code === 'asc_app_missing')
        set({ blocked: blockOf(await velmora.submitPending(projectId)) });
    },
  };
}
