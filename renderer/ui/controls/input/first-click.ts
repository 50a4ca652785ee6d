import type { MouseEvent } from 'react';

/** For what must not be done twice, and for a button that can appear under the pointer in the midst of a double click. */
export const onFirstClick = (act: () => unknown) => (event: MouseEvent) => {
  if (event.detail < 2) act();
};
