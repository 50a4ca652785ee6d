import type { TuneItem } from '../page/page-messages.ts';

export type TuneValues = Readonly<Record<string, number>>;

export interface Tuning {
  /** With the values that the game's file holds. */
  items: readonly TuneItem[];
  /** What the person has set and not yet saved. */
  changes: TuneValues;
}

export const valuesOf = ({ items, changes }: Tuning): TuneValues => ({
  ...Object.fromEntries(items.map(({ key, value }) => [key, value])),
  ...changes,
});

/** Keeps only the changes that still change something. */
export function withChanges(items: readonly TuneItem[], changes: TuneValues): Tuning {
  const differs = ([key, value]: [string, number]) =>
    items.some((item) => item.key === key && item.value !== value);
  return { items, changes: Object.fromEntries(Object.entries(changes).filter(differs)) };
}

/** A game that announces itself again may only echo what was set; that is not what its file holds. */
export function withSchema({ items: known, changes }: Tuning, offered: readonly TuneItem[]): Tuning {
  const items = offered.map((item) => {
    const before = known.find(({ key }) => key === item.key);
    return before && changes[item.key] === item.value ? { ...item, value: before.value } : item;
  });
  return withChanges(items, changes);
}

export function withSaved(now: Tuning, sent: TuneValues, missing: readonly string[]): Tuning {
  const saved = new Map(Object.entries(sent).filter(([key]) => !missing.includes(key)));
  const items = now.items.map((item) => ({ ...item, value: saved.get(item.key) ?? item.value }));
  return withChanges(items, valuesOf(now));
}
