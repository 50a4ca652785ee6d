import { storePlatforms } from '../../../../shared/products/store-platforms.ts';
import type { StorePlatform } from '../../../../shared/records/product-code.ts';
import type { PublishEvent } from '../../../../shared/records/publishing/publishing.ts';
import type { PendingSubmission, StoreBlock } from '../../../../shared/records/publishing/submission.ts';
import { runningOn } from '../../../release/progress/running-work.ts';
import { velmora } from '../../../ui/bridge.ts';
import { friendlyError } from '../../../ui/errors/friendly-error.ts';
import { patch, type Store } from '../../../ui/store.ts';
import {
  autoSubmitOf,
  blockOf,
  endsBlock,
  isAutoSubmitWaiting,
  notSentOf,
  type PanelState,
} from './panel-state.ts';

export const replacing = <Item extends { id: string }>(list: readonly Item[] = [], item: Item): Item[] =>
  list.map((one) => (one.id === item.id ? item : one));

function fromPending(android: PendingSubmission | null, ios: PendingSubmission | null) {
  return {
    blocked: { android: blockOf(android), ios: blockOf(ios) },
    auto: { android: autoSubmitOf(android), ios: autoSubmitOf(ios) },
    preparing: [android, ios].some((pending) => pending?.preparing === true),
    notSent: { android: notSentOf(android), ios: notSentOf(ios) },
  } satisfies Partial<PanelState>;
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

  const readPending = async () =>
    fromPending(
      await velmora.submitPending(projectId, 'android'),
      await velmora.submitPending(projectId, 'ios'),
    );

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
      isOwner ? readPending().catch(() => undefined) : undefined,
    ]);
    set({ builds: builds ?? [], submissions, ...pending });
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
      const isBoards = runningOn(projectId).some(({ busy }) => busy === 'build');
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
      const pending = await readPending();
      const { preparing, auto } = store.get();
      const isOver = storePlatforms.some(
        (os) => isAutoSubmitWaiting(auto[os]) && !isAutoSubmitWaiting(pending.auto[os]),
      );
      if (pending.preparing || !(preparing || isOver)) return;
      await reloadLists();
      set(pending);
    },

    async pollBlock(platform: StorePlatform, seenAt: number) {
      const submissions = await velmora.submitList(projectId);
      const setBlock = (block?: StoreBlock) =>
        set({ blocked: { ...store.get().blocked, [platform]: block } });
      const block = store.get().blocked[platform];
      if (block && endsBlock(platform, submissions, seenAt)) {
        set({ submissions });
        setBlock();
        await velmora.submitCancelAuto(projectId, platform);
      } else if (block?.code === 'asc_app_missing')
        setBlock(blockOf(await velmora.submitPending(projectId, platform)));
    },
  };
}
