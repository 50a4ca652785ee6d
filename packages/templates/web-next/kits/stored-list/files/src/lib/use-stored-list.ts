import { useMemo, useSyncExternalStore } from "react";

function subscribe(onChange: () => void): () => void {
  window.addEventListener("storage", onChange);
  return () => window.removeEventListener("storage", onChange);
}

function parse(stored: string): unknown[] | undefined {
  try {
    const list: unknown = JSON.parse(stored);
    return Array.isArray(list) ? list : undefined;
  } catch {
    return undefined;
  }
}

/**
 * A list kept in this browser only. `items` is undefined on the server and until the browser has been asked.
 * `change` answers false when the browser refused to keep the list. Declare `isItem` outside the component.
 */
export function useStoredList<Item>(key: string, isItem: (value: unknown) => value is Item) {
  const read = () => localStorage.getItem(key) ?? "[]";
  const stored = useSyncExternalStore(subscribe, read, () => undefined);
  const items = useMemo(
    () => (stored === undefined ? undefined : (parse(stored) ?? []).filter(isItem)),
    [stored, isItem],
  );

  function change(update: (items: Item[]) => Item[]): boolean {
    try {
      const before = parse(read());
      // What can't be read is set aside, never overwritten.
      if (!before?.every(isItem)) localStorage.setItem(`${key}.unreadable.${Date.now()}`, read());
      localStorage.setItem(key, JSON.stringify(update((before ?? []).filter(isItem))));
    } catch {
      return false;
    }
    // The browser itself only tells the other tabs.
    window.dispatchEvent(new StorageEvent("storage", { key }));
    return true;
  }

  return { items, change };
}
