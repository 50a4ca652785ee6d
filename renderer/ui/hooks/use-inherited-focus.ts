import { type RefObject, useEffect, useLayoutEffect, useRef } from 'react';
import { focusableSelector } from '../modal/focus-trap.ts';

/**
 * For a region whose controls give way to others when one of them is used: the first of the new ones gets the keyboard,
 * which would else be nowhere. `shape` changes with them; put the answer on the region.
 */
export function useInheritedFocus<Region extends HTMLElement>(shape: unknown): RefObject<Region | null> {
  const region = useRef<Region>(null);
  const last = useRef<EventTarget>(null);
  useEffect(() => {
    const note = ({ target }: FocusEvent) => {
      last.current = target;
    };
    const { current } = region;
    current?.addEventListener('focusin', note);
    return () => current?.removeEventListener('focusin', note);
  }, []);
  // biome-ignore lint/correctness/useExhaustiveDependencies: it is when the shape changes that controls go
  useLayoutEffect(() => {
    const hasGone = last.current instanceof Element && !last.current.isConnected;
    if (!hasGone || document.activeElement !== document.body) return;
    last.current = null;
    region.current?.querySelector<HTMLElement>(focusableSelector)?.focus({ preventScroll: true });
  }, [shape]);
  return region;
}
