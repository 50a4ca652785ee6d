import type { AppStoreState } from '../../../../../shared/records/publishing/app-store-release.ts';
import { rejectedWithNewerBuild } from '../../../../../shared/release/app-store-stage.ts';
import type { RejectionClass } from './classify-rejection.ts';

export type ChecklistItem = 'handled' | 'build' | 'video' | 'reply' | 'notes' | 'settings';

/** What is to be done before the next submission. */
export function checklistItems(
  classes: readonly RejectionClass[],
  video: boolean,
  notes: boolean,
): ChecklistItem[] {
  const has = (kind: RejectionClass) => classes.includes(kind);
  const items = [
    ['handled', classes.length === 0 || has('code') || has('metadata')],
    ['build', has('code') && !notes],
    ['video', video],
    [notes ? 'notes' : 'reply', notes || has('reply')],
    ['settings', has('settings')],
  ] as const;
  return items.flatMap(([id, applies]) => (applies ? [id] : []));
}

/** A new build is a fact where the rejected version is known, and the person's word where it is not. */
export function checklistDone(
  ids: readonly ChecklistItem[],
  ticked: readonly string[],
  appStore: AppStoreState,
): Record<ChecklistItem, boolean> {
  const done = { handled: false, build: false, video: false, reply: false, notes: false, settings: false };
  for (const id of ids)
    done[id] =
      id === 'build' && appStore.versionString
        ? Boolean(rejectedWithNewerBuild(appStore))
        : ticked.includes(id);
  return done;
}
