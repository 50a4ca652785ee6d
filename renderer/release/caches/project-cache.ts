import { makeStore, patch, useStore } from '../../ui/store.ts';
import { type EntryForm, readCached, writeCached } from './cached.ts';

export interface KnownValue<Value> {
  value: Value;
  /** Missing on a copy from local storage, whose passwords are blank: draw it, but never act on it or save it back. */
  loadedAt?: number;
}

/**
 * The last known state of something slow, for each project: in memory, and for a week in local storage
 * under `<prefix>.<project id>`. `isUsable` looks at what an earlier version may have stored.
 */
export function makeProjectCache<Value>(
  prefix: string,
  isUsable: (stored: unknown) => stored is Value,
  form?: EntryForm,
) {
  const loaded = makeStore<Readonly<Record<string, KnownValue<Value> | undefined>>>({});
  const stored = new Map<string, KnownValue<Value> | undefined>();

  function get(projectId: string): KnownValue<Value> | undefined {
    if (!stored.has(projectId)) {
      const value = readCached(`${prefix}.${projectId}`, form);
      stored.set(projectId, isUsable(value) ? { value } : undefined);
    }
    return loaded.get()[projectId] ?? stored.get(projectId);
  }

  return {
    get,
    /** Takes what has just been loaded; every view of it is drawn again. */
    set(projectId: string, value: Value, now = Date.now()): void {
      writeCached(`${prefix}.${projectId}`, value, form, now);
      patch(loaded, { [projectId]: { value, loadedAt: now } });
    },
    subscribe: loaded.subscribe,
    useKnown: (projectId: string) => useStore(loaded, () => get(projectId)),
  };
}
