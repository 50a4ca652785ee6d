import type { MouseEvent } from 'react';

/** For a button that can appear under the pointer: the second half of a double click was not meant for it. */
export const onFirstClick = (act: () => unknown) => (event: MouseEvent) => {
  if (event.detail < 2) act();
};
