import { Session } from 'node:inspector';

let heap: Session | undefined;

/**
 * Collects all garbage once work has rested for a while: call the answer with every step of the work. Left to itself,
 * a thread keeps what hard work has made its heap grow to, as it makes too little garbage at rest to tidy up.
 * `others` has those collect who worked along.
 */
export function collectAfterWork(restMs: number, others?: () => void): () => void {
  let timer: NodeJS.Timeout | undefined;
  const collectAll = () => {
    others?.();
    collectGarbage();
  };
  return () => {
    timer = timer?.refresh() ?? setTimeout(collectAll, restMs).unref();
  };
}

/** In this thread alone, which it soon holds up for some tenths of a second. */
export function collectGarbage(): void {
  // The flag that gives scripts a collector would be the whole process's, and threads would take it from each other.
  if (!heap) {
    heap = new Session();
    heap.connect();
  }
  heap.post('HeapProfiler.collectGarbage');
}
