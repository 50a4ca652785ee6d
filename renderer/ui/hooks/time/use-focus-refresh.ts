import { useEffect } from 'react';
import { useLatest } from '../use-latest.ts';
import { isWindowActive } from '../use-window-focus.ts';

const everyMs = 60_000;
const leastGapMs = 5000;

/** Loads again once a minute while the window is in use, and whenever the person comes back to it. */
export function useFocusRefresh(load: () => unknown): void {
  const latest = useLatest(load);
  useEffect(() => {
    let loadedAt = Date.now();
    const check = () => {
      if (!isWindowActive() || Date.now() - loadedAt < leastGapMs) return;
      loadedAt = Date.now();
      latest.current();
    };
    const timer = setInterval(check, everyMs);
    window.addEventListener('focus', check);
    document.addEventListener('visibilitychange', check);
    return () => {
      clearInterval(timer);
      window.removeEventListener('focus', check);
      document.removeEventListener('visibilitychange', check);
    };
  }, [latest]);
}
