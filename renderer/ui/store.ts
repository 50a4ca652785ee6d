import { useSyncExternalStore } from 'react';

/** One value that lives outside React. Actions change it, views draw it. */
export interface Store<State> {
  get(): State;
  /** Listeners hear of it at once, unless the value is the same as before. */
  set(next: State | ((now: State) => State)): void;
  subscribe(changed: () => void): () => void;
}

export function makeStore<State>(initial: State): Store<State> {
  let state = initial;
  const listeners = new Set<() => void>();
  return {
    get: () => state,
    set(next) {
      const value = next instanceof Function ? next(state) : next;
      if (Object.is(value, state)) return;
      state = value;
      for (const changed of [...listeners]) changed();
    },
    subscribe(changed) {
      listeners.add(changed);
      return () => listeners.delete(changed);
    },
  };
}

/** Changes some fields and keeps the others. */
export function patch<State extends object>(store: Store<State>, fields: Partial<State>): void {
  store.set((now) => ({ ...now, ...fields }));
}

/** Answers at the next change. Await it in a loop: the state may have moved on before the answer is heard. */
export function nextChange(store: Pick<Store<unknown>, 'subscribe'>): Promise<void> {
  return new Promise((resolve) => {
    const stop = store.subscribe(() => {
      stop();
      resolve();
    });
  });
}

/** Redraws when the chosen part changes. `choose` must answer something that the state holds, or a plain value. */
export function useStore<State>(store: Store<State>): State;
export function useStore<State, Part>(store: Store<State>, choose: (state: State) => Part): Part;
export function useStore<State>(store: Store<State>, choose = (state: State): unknown => state) {
  const read = () => choose(store.get());
  return useSyncExternalStore(store.subscribe, read, read);
}

/** Calls `changed` whenever the chosen part has become another. */
export function watch<State, Part>(
  store: Store<State>,
  choose: (state: State) => Part,
  changed: (now: Part, before: Part) => void,
): () => void {
  let last = choose(store.get());
  return store.subscribe(() => {
    const [before, now] = [last, choose(store.get())];
    last = now;
    if (!Object.is(now, before)) changed(now, before);
  });
}
