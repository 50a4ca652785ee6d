import { useEffect, useRef } from 'react';
import { useLatest } from '../use-latest.ts';
import { useWindowFocus } from '../use-window-focus.ts';

/**
 * Repeats a look-up every so often, only while the window is in use, and at once when the person comes
 * back after a longer absence. A new look waits until the last one has ended.
 */
export function usePolling(look: () => unknown, everyMs: number, active = true): void {
  const focused = useWindowFocus();
  const latest = useLatest(look);
  const lookedAt = useRef<number | undefined>(undefined);
  useEffect(() => {
    if (!active || !focused) return;
    lookedAt.current ??= Date.now();
    let timer: ReturnType<typeof setTimeout>;
    let ended = false;
    const plan = () => {
      const due = (lookedAt.current ?? 0) + everyMs - Date.now();
      timer = setTimeout(again, Math.max(0, due));
    };
    const again = async () => {
      try {
        await latest.current();
      } catch {
        // the next look comes anyway; who wants to tell a failure catches it in `look`
      }
      lookedAt.current = Date.now();
      if (!ended) plan();
    };
    plan();
    return () => {
      ended = true;
      clearTimeout(timer);
    };
  }, [active, focused, everyMs, latest]);
}
