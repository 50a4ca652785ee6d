import { type RefObject, useEffect } from 'react';

/** While active, tells of every mouse press beside the element. */
export function useOutsideMouseDown(
  active: boolean,
  element: RefObject<HTMLElement | null>,
  onOutside: (event: MouseEvent) => void,
): void {
  useEffect(() => {
    if (!active) return;
    const press = (event: MouseEvent) => {
      if (element.current && !element.current.contains(event.target as Node)) onOutside(event);
    };
    document.addEventListener('mousedown', press);
    return () => document.removeEventListener('mousedown', press);
  }, [active, element, onOutside]);
}
