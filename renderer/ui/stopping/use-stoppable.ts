import { useCallback, useRef } from 'react';
import { velmora } from '../bridge.ts';

/** Long work on the way to a product. Once the person has stopped it, it answers nothing instead of failing. */
export function useStoppable() {
  const isStopped = useRef(false);
  const untilStopped = useCallback(async <Made>(make: () => Promise<Made>): Promise<Made | undefined> => {
    isStopped.current = false;
    return make().catch((failure: unknown) => {
      if (!isStopped.current) throw failure;
      return undefined;
    });
  }, []);
  const stop = useCallback(() => {
    isStopped.current = true;
    velmora.chatAbort('new');
  }, []);
  return { untilStopped, stop };
}
