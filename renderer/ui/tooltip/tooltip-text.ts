/** Signs that a button adds to its label without saying more. */
const bare = (text: string) => text.replace(/[\s▾›↗…]/g, '');

/** What a tooltip says: first the words that are cut off, nothing that is there to read. */
export function tooltipText(title: string | null, tip: string | null, visible: string, cut = ''): string {
  const text = title || tip || '';
  if (!bare(text).includes(bare(cut))) return `${cut}\n${text}`;
  return bare(visible).includes(bare(text)) ? '' : text;
}

const gap = 6;
const margin = 8;

/** Centred below its anchor, or above it where there is no room, and inside the window. */
export function tooltipPlacement(
  anchor: Pick<DOMRect, 'left' | 'width' | 'top' | 'bottom'>,
  tip: { width: number; height: number },
  window: { width: number; height: number },
): { left: number; top: number } {
  const centred = anchor.left + anchor.width / 2 - tip.width / 2;
  const left = Math.min(Math.max(margin, centred), window.width - tip.width - margin);
  const below = anchor.bottom + gap;
  const fits = below + tip.height <= window.height - margin;
  return { left: Math.round(left), top: Math.round(fits ? below : anchor.top - gap - tip.height) };
}
