import { type RefObject, useLayoutEffect } from 'react';

/**
 * Keeps `data-fold` of a row at the lowest level, from 0 to `max`, at which its contents fit; its style rules say
 * what each level gives up. Measured before the row is painted, so nothing flickers.
 */
export function useToolbarFold(row: RefObject<HTMLElement | null>, max: number): void {
  useLayoutEffect(() => {
    const element = row.current;
    if (!element) return;
    const fold = () => {
      for (let level = 0; level <= max; level++) {
        element.dataset.fold = String(level);
        if (element.scrollWidth <= element.clientWidth + 1) return;
      }
    };
    const sizes = new ResizeObserver(fold);
    sizes.observe(element);
    const changes = new MutationObserver(fold);
    changes.observe(element, { childList: true, subtree: true, characterData: true });
    changes.observe(document.documentElement, { attributeFilter: ['data-font'] });
    document.fonts.addEventListener('loadingdone', fold);
    return () => {
      sizes.disconnect();
      changes.disconnect();
      document.fonts.removeEventListener('loadingdone', fold);
    };
  }, [row, max]);
}
