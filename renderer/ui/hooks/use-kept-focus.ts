import { type RefObject, useLayoutEffect, useRef } from 'react';

/**
 * For a form that turns its fields off while busy, which takes the keyboard from them: afterwards the person
 * types on where they were, or in the first open field. Put the answer on the form's own element.
 */
export function useKeptFocus<Form extends HTMLElement>(busy: boolean): RefObject<Form | null> {
  const form = useRef<Form>(null);
  const held = useRef<Element | null>(null);
  useLayoutEffect(() => {
    const { activeElement } = document;
    if (busy) {
      held.current = form.current?.contains(activeElement) ? activeElement : null;
      return;
    }
    const before = held.current;
    held.current = null;
    // Meanwhile the dialog around the form holds the keyboard.
    const movedOn = activeElement !== document.body && !activeElement?.contains(before);
    if (!before || movedOn) return;
    const open = before.matches(':enabled') ? before : form.current?.querySelector('input:enabled');
    if (open instanceof HTMLElement) open.focus();
  }, [busy]);
  return form;
}
