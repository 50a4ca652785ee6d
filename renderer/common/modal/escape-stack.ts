/** Whatever is open and closes on Escape, the newest last. Without a handler it stays open, and so does all beneath it. */
export interface EscapeEntry {
  readonly onClose: (() => void) | undefined;
}

export const escapeStack: EscapeEntry[] = [];

/** An input method uses Escape for itself while it puts characters together. */
const isComposing = (event: KeyboardEvent) => event.isComposing || event.keyCode === 229;

function closeTop(event: KeyboardEvent): void {
  if (event.key !== 'Escape' || isComposing(event)) return;
  const close = escapeStack.at(-1)?.onClose;
  if (!close) return;
  event.preventDefault();
  close();
}

let listening = false;

export function pushEscape(entry: EscapeEntry): () => void {
  if (!listening) document.addEventListener('keydown', closeTop);
  listening = true;
  escapeStack.push(entry);
  return () => {
    const at = escapeStack.indexOf(entry);
    if (at >= 0) escapeStack.splice(at, 1);
  };
}
