/** Who wants to hear what. Each registration counts on its own, and one listener's error doesn't reach the others. */
export class Listeners<Events> {
  #all = new Map<keyof Events, Set<(detail: never) => void>>();

  on<E extends keyof Events>(event: E, listener: (detail: Events[E]) => void): () => void {
    const own = (detail: Events[E]) => listener(detail);
    const listeners = this.#all.get(event) ?? new Set();
    this.#all.set(event, listeners.add(own));
    return () => listeners.delete(own);
  }

  tell<E extends keyof Events>(event: E, detail: Events[E]): void {
    for (const listener of [...(this.#all.get(event) ?? [])]) {
      try {
        (listener as (detail: Events[E]) => void)(detail);
      } catch (error) {
        queueMicrotask(() => {
          throw error;
        });
      }
    }
  }
}
