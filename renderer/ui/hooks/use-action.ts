import { useCallback, useEffect, useRef, useState } from 'react';
import { friendlyError } from '../errors/friendly-error.ts';
import { useLatest } from './use-latest.ts';

export interface Action<Values extends unknown[], Answer> {
  /** Answers nothing when it failed or when another run was still under way. */
  run: (...values: Values) => Promise<Answer | undefined>;
  busy: boolean;
  /** What to show the person; empty when all is well. */
  error: string;
  clearError: () => void;
}

/** Something a person starts: one run at a time, busy meanwhile, its failure in words. */
export function useAction<Values extends unknown[], Answer>(
  action: (...values: Values) => Promise<Answer>,
): Action<Values, Answer> {
  const [state, setState] = useState({ busy: false, error: '' });
  const running = useRef(false);
  const latest = useLatest(action);
  const startedFrom = useRef<Element>(null);
  // A control that is disabled meanwhile loses the keyboard, and nothing else would hand it back.
  useEffect(() => {
    if (state.busy || running.current) return;
    const control = startedFrom.current;
    startedFrom.current = null;
    if (control instanceof HTMLElement && document.activeElement === document.body)
      control.focus({ preventScroll: true });
  }, [state]);
  const run = useCallback(
    async (...values: Values) => {
      if (running.current) return undefined;
      running.current = true;
      startedFrom.current = document.activeElement;
      setState({ busy: true, error: '' });
      let error = '';
      try {
        return await latest.current(...values);
      } catch (failure) {
        error = friendlyError(failure);
        return undefined;
      } finally {
        running.current = false;
        setState({ busy: false, error });
      }
    },
    [latest],
  );
  const clearError = useCallback(() => setState((now) => ({ ...now, error: '' })), []);
  return { run, ...state, clearError };
}
