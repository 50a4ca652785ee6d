export type HintSide = 'below' | 'above' | 'left' | 'right';

/** Between the hint's left edge and the tip of its pointer, which stays clear of the round corners. */
export function pointerOffset(anchor: Pick<DOMRect, 'left' | 'width'>, hintLeft: number): number {
  const aim = anchor.left + Math.min(anchor.width / 2, 25);
  return Math.min(Math.max(16, aim - hintLeft), 244);
}

/** Where a coach hint stands; above its anchor, `top` is the line of its lower edge. */
export function hintPlacement(
  anchor: Pick<DOMRect, 'left' | 'right' | 'top' | 'bottom'>,
  side: HintSide,
  window: { width: number; height: number },
): { left: number; top: number } {
  const inside = (y: number) => Math.min(Math.max(12, y), window.height - 120);
  const left = Math.min(anchor.left, window.width - 280);
  switch (side) {
    case 'right':
      return { top: inside(anchor.top), left: anchor.right + 12 };
    case 'left':
      return { top: inside(anchor.top), left: Math.max(12, anchor.left - 272) };
    case 'above':
      return { top: Math.max(130, anchor.top - 10), left };
    case 'below':
      return { top: inside(anchor.bottom + 10), left };
  }
}
