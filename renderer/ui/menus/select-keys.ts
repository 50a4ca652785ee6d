export interface MenuPlacement {
  left: number;
  width: number;
  maxHeight: number;
  top?: number;
  bottom?: number;
}

const margin = 12;
const gap = 4;
const enough = 180;

/** Below its button, or above it where there is too little room below and more above. */
export function selectMenuPlacement(
  anchor: Pick<DOMRect, 'left' | 'width' | 'top' | 'bottom'>,
  windowHeight: number,
  limit = 320,
): MenuPlacement {
  const below = windowHeight - anchor.bottom - margin;
  const above = anchor.top - margin;
  const upward = below < Math.min(limit, enough) && above > below;
  const maxHeight = Math.max(120, Math.min(limit, upward ? above : below));
  const place = { left: anchor.left, width: anchor.width, maxHeight };
  return upward
    ? { ...place, bottom: windowHeight - anchor.top + gap }
    : { ...place, top: anchor.bottom + gap };
}

/** The option an arrow key leads to; the ends hold, nothing wraps. */
export function selectKeyIndex(key: string, index: number, count: number): number {
  if (count === 0) return -1;
  switch (key) {
    case 'ArrowDown':
      return Math.min(count - 1, index + 1);
    case 'ArrowUp':
      return Math.max(0, index - 1);
    case 'Home':
      return 0;
    case 'End':
      return count - 1;
    default:
      return index;
  }
}

/** The next option that begins with the typed letters, looking once around the list. */
export function typeAheadIndex(typed: string, labels: readonly string[], index: number): number {
  const wanted = typed.toLowerCase();
  const start = Math.max(index, -1) + 1;
  for (let step = 0; step < labels.length; step++) {
    const at = (start + step) % labels.length;
    if (labels[at]?.trim().toLowerCase().startsWith(wanted)) return at;
  }
  return index;
}
