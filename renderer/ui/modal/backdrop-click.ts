import type { MouseEvent } from 'react';

/** The backdrop on which the current mouse press began. */
let pressed: EventTarget | null = null;
const forget = () => {
  pressed = null;
};

/** Closes only when press and release both hit the dimmed area: a selection dragged out of the box closes nothing. */
export function backdropClickProps(onClose?: () => void) {
  window.addEventListener('mousedown', forget, { capture: true }); // the same listener counts once
  return {
    onMouseDown(event: MouseEvent) {
      // The second half of a double click on what opened the box is no wish to close it.
      if (event.target === event.currentTarget && event.detail < 2) pressed = event.currentTarget;
    },
    onClick(event: MouseEvent) {
      const both = pressed === event.currentTarget && event.target === event.currentTarget;
      pressed = null;
      if (both) onClose?.();
    },
  };
}
