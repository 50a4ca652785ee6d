import { isComposing } from '../controls/input/is-composing.ts';

/** Whatever is open and closes on Escape, the newest last. Without a handler it stays open, and so does all beneath it. */
export interface EscapeEntry {
  readonly onClose: (() => void) | undefined;
}

const escapeStack: EscapeEntry[] = [];

function closeTop(event: KeyboardEvent): void {
  if (event.key !== 'Escape' || isComposing(event)) return;
  const close = escapeStack.at(-1)?.onClose;
  if (!close) return;
  event.preventDefault();
  close();
}

export function pushEscape(entry: EscapeEntry): () => void {
  document.addEventListener('keydown', closeTop); // the same listener counts once
  escapeStack.push(entry);
  return () => {
    const at = escapeStack.indexOf(entry);
    if (at >= 0) escapeStack.splice(at, 1);
  };
}
