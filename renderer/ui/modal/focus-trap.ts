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

/** A button that is off until its dialog is there has lost the focus when that opens. */
let lastFocused: EventTarget | null = null;
globalThis.document?.addEventListener('focusin', ({ target }) => {
  lastFocused = target;
});

/** Where somebody goes on whose control has gone: where they can write, else at the first control that is left. */
function successorIn(region: Element): HTMLElement | undefined {
  const left = [...region.querySelectorAll<HTMLElement>(focusableSelector)].filter(isDrawn);
  return left.find((member) => member.matches('textarea')) ?? left[0];
}

/** Answers how to give the focus back to what had it before, or to what is left around that. */
export function takeFocus(element: HTMLElement): () => void {
  const { activeElement, body } = document;
  const before = activeElement === body ? lastFocused : activeElement;
  const regions: Element[] = [];
  let around = before instanceof Element ? before.parentElement : null;
  for (; around && around !== body; around = around.parentElement) regions.push(around);
  if (!element.contains(activeElement)) {
    if (!element.hasAttribute('tabindex')) element.tabIndex = -1;
    element.focus({ preventScroll: true });
  }
  return () => {
    const isLeft = before instanceof HTMLElement && before.isConnected && !before.matches(':disabled');
    const left = regions.filter((region) => region.isConnected);
    const next = isLeft ? before : left.map(successorIn).find(Boolean);
    next?.focus({ preventScroll: true });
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
    // What is used may give way to something else, and the focus would go with it.
    const contents = new MutationObserver(() => {
      if (document.activeElement === document.body && isFrontmost(backdrop))
        dialog.focus({ preventScroll: true });
    });
    contents.observe(dialog, { childList: true, subtree: true });
    return () => {
      contents.disconnect();
      document.removeEventListener('keydown', keepInside);
      giveBack();
    };
  }, [marker]);
}

const isFrontmost = (backdrop: Element) => [...document.querySelectorAll('.modal-bg')].at(-1) === backdrop;
