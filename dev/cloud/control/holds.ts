import { pollUntil } from '../../../common/waiting/poll-until.ts';

/** Answers that wait, each under a name, until a test lets them go. */
export class Holds {
  readonly #waiting = new Map<string, Set<() => void>>();

  /** Returns early, without an error, when the asking side has gone. */
  wait(name: string, signal: AbortSignal): Promise<void> {
    return new Promise((resolve) => {
      const waiting = this.#waiting.get(name) ?? new Set();
      this.#waiting.set(name, waiting);
      const go = () => {
        waiting.delete(go);
        if (waiting.size === 0) this.#waiting.delete(name);
        signal.removeEventListener('abort', go);
        resolve();
      };
      waiting.add(go);
      signal.addEventListener('abort', go);
      if (signal.aborted) go();
    });
  }

  /** Waits until something holds under this name, so that a test need not know when it gets there. */
  async release(name: string): Promise<boolean> {
    const waiting = await pollUntil(() => this.#waiting.get(name), { everyMs: 10, timeoutMs: 60_000 });
    for (const go of [...(waiting ?? [])]) go();
    return waiting !== undefined;
  }

  releaseAll() {
    for (const waiting of [...this.#waiting.values()]) for (const go of [...waiting]) go();
  }
}
