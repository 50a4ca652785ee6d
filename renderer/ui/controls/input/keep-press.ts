/** How far, in pixels, a hand moves that only clicks. */
const tremble = 4;

const controls = 'button, a, summary, label, [role="button"]';

let press: { control: HTMLElement; x: number; y: number } | undefined;

function notePress({ target, clientX: x, clientY: y }: MouseEvent): void {
  const control = target instanceof Element ? target.closest<HTMLElement>(controls) : null;
  press = control ? { control, x, y } : undefined;
}

function takeHome(click: MouseEvent): void {
  const begun = press;
  press = undefined;
  if (!begun || !click.isTrusted || begun.control.contains(click.target as Node)) return;
  if (Math.hypot(click.clientX - begun.x, click.clientY - begun.y) > tremble) return;
  click.stopImmediatePropagation();
  begun.control.dispatchEvent(new MouseEvent('click', click));
}

/**
 * A click is for the control on which it was begun, also when that has moved away beneath the pointer: what was awaited may
 * arrive at that moment, most of all on a busy computer. The browser takes it for a click on whatever holds both places.
 */
export function keepPress(): void {
  window.addEventListener('mousedown', notePress, true);
  window.addEventListener('click', takeHome, true);
}
