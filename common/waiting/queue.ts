export type Task<T> = () => T | Promise<T>;
export type Queue = <T>(task: Task<T>) => Promise<T>;

/** Runs tasks one after another; a failed one does not stop those behind it. */
export function makeQueue(): Queue {
  let last: Promise<unknown> = Promise.resolve();
  return (task) => {
    const run = last.then(task, task);
    last = run.catch(() => {});
    return run;
  };
}

/** A queue for each key, such as one per project. */
export function makeQueues(): <T>(key: string, task: Task<T>) => Promise<T> {
  const queues = new Map<string, { queue: Queue; waiting: number }>();
  return async (key, task) => {
    const entry = queues.get(key) ?? { queue: makeQueue(), waiting: 0 };
    queues.set(key, entry);
    entry.waiting++;
    try {
      return await entry.queue(task);
    } finally {
      if (--entry.waiting === 0) queues.delete(key);
    }
  };
}

/** One run at a time for each key; whoever asks meanwhile shares its outcome. */
export function makeSharedRuns<T>(): (key: string, run: () => Promise<T>) => Promise<T> {
  const running = new Map<string, Promise<T>>();
  return (key, run) => {
    const current = running.get(key);
    if (current) return current;
    const started = run().finally(() => running.delete(key));
    running.set(key, started);
    return started;
  };
}
