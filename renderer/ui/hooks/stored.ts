import { useCallback, useState } from 'react';

/** The page's local storage can be missing, full or forbidden: reading then finds nothing, writing does nothing. */
export function readStored(key: string): string | null {
  try {
    return localStorage.getItem(key);
  } catch {
    return null;
  }
}

/** null also for what is no JSON. */
export function readStoredJson(key: string): unknown {
  try {
    return JSON.parse(readStored(key) ?? 'null');
  } catch {
    return null;
  }
}

/** The texts of a stored JSON list; none for anything else. */
export function readStoredList(key: string): string[] {
  const stored = readStoredJson(key);
  return Array.isArray(stored) ? stored.filter((entry) => typeof entry === 'string') : [];
}

export function writeStored(key: string, value: string | null): void {
  try {
    if (value === null) localStorage.removeItem(key);
    else localStorage.setItem(key, value);
  } catch {
    // the value then lives as long as the page
  }
}

export function storedKeys(): string[] {
  try {
    return Object.keys(localStorage);
  } catch {
    return [];
  }
}

/** A stored text that redraws its owner when it is set here. */
export function useStored(key: string): [string | null, (value: string | null) => void] {
  const [held, setHeld] = useState(() => ({ key, value: readStored(key) }));
  const current = held.key === key ? held : { key, value: readStored(key) };
  if (current !== held) setHeld(current);
  const set = useCallback(
    (value: string | null) => {
      writeStored(key, value);
      setHeld({ key, value });
    },
    [key],
  );
  return [current.value, set];
}
