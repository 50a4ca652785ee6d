import { type RefObject, useLayoutEffect } from 'react';

const controls = [
  'a[href]',
  'button:enabled',
  'input:enabled:not([type=hidden])',
  'select:enabled',
  'textarea:enabled',
];

export const focusableSelector = [...controls, 'summary', '[tabindex]']
  .map((selector) => `${selector}:not([tabindex="-1"])`)
  .join(', ');

/** Where Tab goes inside a dialog when the browser's own next step would leave it. */
export function nextFocus<Member>(
  members: readonly Member[],
  focused: Member | undefined,
  back: boolean,
): Member | undefined {
  const at = focused === undefined ? -1 : members.indexOf(focused);
  if (back) return at <= 0 ? members.at(-1) : undefined;
  return at === -1 || at === members.length - 1 ? members[0] : undefined;
}

const isDrawn = (element: Element) =>
  element === document.activeElement || element.getClientRects().length > 0;

/** Answers how to give the focus back to what had it before. */
export function takeFocus(element: HTMLElement): () => void {
  const before = document.activeElement;
  if (!element.contains(before)) {
    if (!element.hasAttribute('tabindex')) element.tabIndex = -1;
    element.focus({ preventScroll: true });
  }
  return () => {
    if (before instanceof HTMLElement) before.focus({ preventScroll: true });
  };
}

/** Keeps the keyboard inside the modal whose backdrop holds the marker, and gives the focus back when it closes. */
export function useModalFocusTrap(marker: RefObject<HTMLElement | null>): void {
  useLayoutEffect(() => {
    const backdrop = marker.current?.parentElement;
    if (!backdrop?.classList.contains('modal-bg')) return;
    const dialog = [...backdrop.children].find(
      (child): child is HTMLElement =>
        child instanceof HTMLElement && child !== marker.current && !child.hidden,
    );
    if (!dialog) return;

    if (!dialog.hasAttribute('role')) {
      dialog.setAttribute('role', 'dialog');
      dialog.setAttribute('aria-modal', 'true');
    }
    // The marker stands before the dialog, so no field in there has taken the focus for itself yet.
    const giveBack = takeFocus(dialog);

    const keepInside = (event: KeyboardEvent) => {
      if (event.key !== 'Tab' || event.defaultPrevented || !isFrontmost(backdrop)) return;
      const members = [...dialog.querySelectorAll<HTMLElement>(focusableSelector)].filter(isDrawn);
      const focused = members.find((member) => member === document.activeElement);
      const next = nextFocus(members, focused, event.shiftKey);
      if (next || members.length === 0) event.preventDefault();
      next?.focus();
    };
    document.addEventListener('keydown', keepInside);
    return () => {
      document.removeEventListener('keydown', keepInside);
      giveBack();
    };
  }, [marker]);
}

const isFrontmost = (backdrop: Element) => [...document.querySelectorAll('.modal-bg')].at(-1) === backdrop;
