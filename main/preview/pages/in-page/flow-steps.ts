import type { Expectation } from '../flows/flow-file.ts';

/** Runs in the page: false while it can't hear a user. Next.js shows a page before React has taken it over. */
export function isAwake(): boolean {
  const isTakenOver = () => Object.keys(document.documentElement).some((key) => key.startsWith('__react'));
  return document.readyState === 'complete' && (!('__next_f' in window) || isTakenOver());
}

/** Runs in the page: false when there is nothing to fill in. */
export function fillIn(selector: string, value: string): boolean {
  const field = document.querySelector(selector);
  if (!field || field.matches(':disabled')) return false;
  const kind =
    field instanceof HTMLTextAreaElement
      ? HTMLTextAreaElement
      : field instanceof HTMLSelectElement
        ? HTMLSelectElement
        : HTMLInputElement;
  try {
    // Frameworks put a setter of their own on the element; past it they notice the change.
    Object.getOwnPropertyDescriptor(kind.prototype, 'value')?.set?.call(field, value);
  } catch {
    return false;
  }
  // A list takes only what it offers.
  if (field instanceof HTMLSelectElement && field.value !== value) return false;
  field.dispatchEvent(new Event('input', { bubbles: true }));
  field.dispatchEvent(new Event('change', { bubbles: true }));
  return true;
}

/** Runs in the page: false when a user couldn't click it either. */
export function clickOn(selector: string): boolean {
  const element = document.querySelector<HTMLElement>(selector);
  if (!element || element.matches(':disabled, [aria-disabled="true"]')) return false;
  const { width, height } = element.getBoundingClientRect();
  if (width === 0 && height === 0) return false;
  element.click();
  return true;
}

/** Runs in the page. */
export function isMet(step: Expectation): boolean {
  const [first, ...others] = document.querySelectorAll<HTMLElement>(step.selector);
  if (step.type === 'expectCount') return (first ? 1 + others.length : 0) === step.count;
  if (!first) return false;
  if (step.type === 'expectValue') return 'value' in first && first.value === step.value;
  return first.checkVisibility({ visibilityProperty: true }) && first.innerText.includes(step.value);
}
