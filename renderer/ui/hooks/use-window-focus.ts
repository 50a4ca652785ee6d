import { useSyncExternalStore } from 'react';

function subscribe(changed: () => void): () => void {
  window.addEventListener('focus', changed);
  window.addEventListener('blur', changed);
  document.addEventListener('visibilitychange', changed);
  return () => {
    window.removeEventListener('focus', changed);
    window.removeEventListener('blur', changed);
    document.removeEventListener('visibilitychange', changed);
  };
}

/** The person can see the window and works in it. */
export const isWindowActive = () => document.visibilityState === 'visible' && document.hasFocus();

export const useWindowFocus = (): boolean => useSyncExternalStore(subscribe, isWindowActive);
