import { type CSSProperties, type RefObject, useLayoutEffect, useState } from 'react';

export type PopoverWidth = number | 'anchor';

const gap = 6;
const margin = 12;

/** Away from the nearer edge of the window, and inside it. */
export function popoverPlacement(
  anchor: Pick<DOMRect, 'left' | 'right' | 'top' | 'bottom' | 'width'>,
  wanted: PopoverWidth,
  window: { width: number; height: number },
) {
  const width = wanted === 'anchor' ? anchor.width : Math.min(wanted, window.width - 2 * margin);
  const vertical =
    anchor.top > window.height / 2
      ? { bottom: window.height - anchor.top + gap }
      : { top: anchor.bottom + gap };
  if (wanted === 'anchor') return { width, ...vertical, left: anchor.left };
  const horizontal =
    anchor.left > window.width / 2
      ? { right: Math.max(margin, window.width - anchor.right) }
      : { left: Math.max(margin, Math.min(anchor.left, window.width - width - margin)) };
  return { width, ...vertical, ...horizontal };
}

/** Where a drop-down stands beside its button; nothing while it is closed. */
export function usePopoverPlacement(
  anchor: RefObject<HTMLElement | null>,
  open: boolean,
  width: PopoverWidth,
): CSSProperties | undefined {
  const [placement, setPlacement] = useState<CSSProperties>();
  useLayoutEffect(() => {
    if (!open) return setPlacement(undefined);
    const place = () => {
      const rect = anchor.current?.getBoundingClientRect();
      if (!rect) return;
      const inside = { width: window.innerWidth, height: window.innerHeight };
      setPlacement({ position: 'fixed', ...popoverPlacement(rect, width, inside) });
    };
    place();
    window.addEventListener('resize', place);
    return () => window.removeEventListener('resize', place);
  }, [anchor, open, width]);
  return open ? placement : undefined;
}
