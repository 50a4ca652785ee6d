import { useEffect, useMemo, useRef } from 'react';
import type { AppStoreState } from '../../../shared/records/publishing/app-store-release.ts';
import type { BoardReport } from '../../../shared/records/publishing/publish-board.ts';
import { loadExtras } from '../../../shared/release/load-extras.ts';
import {
  type ExtrasPart,
  extrasReadingOrder,
  type PublishExtras,
} from '../../../shared/release/publish-extras.ts';
import { isSubmitting } from '../../../shared/release/submissions.ts';
import { isBeingDone } from '../../../shared/release/task-status.ts';
import { velmora } from '../../ui/bridge.ts';
import { usePolling } from '../../ui/hooks/time/use-polling.ts';
import { useLatest } from '../../ui/hooks/use-latest.ts';
import { makeStore, patch, useStore } from '../../ui/store.ts';
import { useAppStoreState } from '../app-store/use-app-store-state.ts';
import { extrasCache, isTestflightProcessing } from './extras-cache.ts';
import { announceReleaseChange, onReleaseChange } from './release-change.ts';

export interface LiveExtras extends PublishExtras {
  /** False for the copy from local storage, whose passwords are blank, and while `unreachable`: draw it, never act on it. */
  fresh: boolean;
  /** The cloud didn't answer the last time; this is what was known before. */
  unreachable: boolean;
  reading?: ExtrasPart;
  reload(): Promise<void>;
  reloadSubs(): Promise<void>;
  reloadAppStore(): Promise<AppStoreState | undefined>;
}

const empty: PublishExtras = { subs: [], invited: 0, loaded: false };

interface Reader {
  /** Counts the loads: only the last one begun is listened to. */
  turn: number;
  reading?: ExtrasPart;
  unreachable?: boolean;
}

const readers = makeStore<Readonly<Record<string, Reader | undefined>>>({});

export async function refreshExtras(projectId: string, loggedIn: boolean, board: BoardReport): Promise<void> {
  const reader = () => readers.get()[projectId];
  const turn = (reader()?.turn ?? 0) + 1;
  const isLatest = () => reader()?.turn === turn;
  const tell = (news: Partial<Reader>) => patch(readers, { [projectId]: { ...reader(), ...news, turn } });
  const onReading = (parts: readonly ExtrasPart[]) => {
    if (isLatest()) tell({ reading: extrasReadingOrder.find((part) => parts.includes(part)) });
  };
  tell({ reading: undefined });
  const entry = extrasCache.entry(projectId);
  const extras = await loadExtras(velmora, {
    projectId,
    loggedIn,
    board,
    before: entry.get()?.value,
    onReading,
  });
  if (!isLatest()) return;
  if (extras) entry.set(extras);
  tell({ unreachable: !extras });
}

export async function refreshSubs(projectId: string): Promise<void> {
  const entry = extrasCache.entry(projectId);
  const subs = await velmora.submitList(projectId).catch(() => undefined);
  const known = entry.get();
  // New submissions must not make the rest of a stored copy pass for loaded.
  if (subs && known?.loadedAt !== undefined) entry.set({ ...known.value, subs });
}

/** How soon to look again; never while nothing moves. */
function extrasPollMs({ blocked, playTask, subs }: PublishExtras): number | undefined {
  const registering = blocked?.code === 'asc_app_missing' && !blocked.asc;
  if (registering || isBeingDone(playTask)) return 15_000;
  return subs.some((one) => isSubmitting(one) || isTestflightProcessing(one)) ? 30_000 : undefined;
}

/** A package that reaches a store changes how the product is marked elsewhere in the window. */
function useAnnounceDelivery(projectId: string, extras: PublishExtras | undefined): void {
  const delivered = extras?.subs.filter(({ status }) => status === 'done').length;
  const last = useRef(delivered);
  useEffect(() => {
    if (delivered && last.current !== undefined && delivered > last.current) announceReleaseChange(projectId);
    last.current = delivered;
  }, [projectId, delivered]);
}

/** How the product stands with the stores: the last known at once, and read anew for every new board. */
export function usePublishExtras(
  projectId: string,
  loggedIn: boolean,
  board: BoardReport | undefined,
  hasIos: boolean,
): LiveExtras {
  const { state: appStore, error, load: reloadAppStore } = useAppStoreState(projectId, loggedIn && hasIos);
  const isAsking = loggedIn && hasIos && !appStore && !error;
  const known = extrasCache.useKnown(projectId);
  const reading = useStore(readers, (all) => all[projectId]?.reading);
  const unreachable = useStore(readers, (all) => all[projectId]?.unreachable ?? false);
  const load = useLatest(async () => board && refreshExtras(projectId, loggedIn, board));

  useEffect(() => {
    if (!board) return;
    void refreshExtras(projectId, loggedIn, board);
    if (loggedIn && hasIos) void reloadAppStore();
  }, [projectId, loggedIn, board, hasIos, reloadAppStore]);
  useEffect(() => onReleaseChange(projectId, () => load.current()), [projectId, load]);
  useAnnounceDelivery(projectId, known?.value);
  const everyMs = unreachable ? 15_000 : known && extrasPollMs(known.value);
  usePolling(() => load.current(), everyMs ?? 0, everyMs !== undefined);

  return useMemo(
    () => ({
      ...(known?.value ?? { ...empty, loaded: unreachable }),
      appStore,
      fresh: known?.loadedAt !== undefined && !unreachable && !isAsking,
      unreachable,
      reading,
      reload: () => load.current(),
      reloadSubs: () => refreshSubs(projectId),
      reloadAppStore,
    }),
    [known, appStore, isAsking, unreachable, reading, projectId, load, reloadAppStore],
  );
}
