import { readStoredList, writeStored } from '../../../../ui/hooks/stored.ts';
import { makeStore, patch, useStore } from '../../../../ui/store.ts';
import type { ChecklistItem } from '../rules/checklist.ts';

/** `version` tells one rejection from the next. */
export const rejectionChecklistKey = (projectId: string, version: string): string =>
  `tova:rejfix:${projectId}:${version}`;

// Outside the view, because a fix or an upload that ends after it has closed ticks its item too.
const changed = makeStore<Readonly<Record<string, string[] | undefined>>>({});

export function tickItem(key: string, id: ChecklistItem, on: boolean): void {
  const others = (changed.get()[key] ?? readStoredList(key)).filter((one) => one !== id);
  const ticked = on ? [...others, id] : others;
  writeStored(key, JSON.stringify(ticked));
  patch(changed, { [key]: ticked });
}

export const useTicks = (key: string): string[] =>
  useStore(changed, (all) => all[key]) ?? readStoredList(key);
