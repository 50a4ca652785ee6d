/** Has the keyboard only to be pressed with it. */
const onlyPressed = ':is(button, a, summary):not([role]), [role="button"]';
/** Has no use for letters, unlike fields and lists: tabs and choices are moved through by arrow keys. */
const withoutLetters = `${onlyPressed}, [role="tab"], [role="radio"], .modal`;

/** The words around which something stands, unless it belongs to what Escape closes there. */
function wordsAround(element: Element | null): HTMLElement | null | undefined {
  const place = element?.closest('[data-words], :has(> [data-esc])');
  return place?.querySelector(':scope[data-words] textarea');
}

/** The words that were being written as the mouse was pressed. */
let writing: ReturnType<typeof wordsAround>;
/** The words to which the press returns that is under way. */
let returning: ReturnType<typeof wordsAround>;

/** Who has the keyboard, or gets it back in a moment: whatever takes it now has it from there. */
export const keyboardHolder = (): Element | null => returning ?? document.activeElement;

function goOnAfterPress(): void {
  const { activeElement: pressed, body } = document;
  if (!pressed?.matches(onlyPressed)) return;
  returning = wordsAround(pressed) ?? writing;
  // Not before the press has done its work: it could open no file dialog once a field has the keyboard.
  setTimeout(() => {
    const isLeft = document.activeElement === pressed || document.activeElement === body;
    if (isLeft) returning?.focus({ preventScroll: true });
    returning = undefined;
  });
}

function takeStrayLetter({ key, ctrlKey, metaKey, altKey }: KeyboardEvent): void {
  writing = undefined;
  // A space scrolls or presses.
  if (key.length !== 1 || key === ' ' || ctrlKey || metaKey || altKey) return;
  const { activeElement, body } = document;
  if (activeElement !== body && !activeElement?.matches(withoutLetters)) return;
  const open = [...document.querySelectorAll('.modal, .popover')].at(-1) ?? document;
  open.querySelector<HTMLElement>('[data-words] textarea')?.focus({ preventScroll: true });
}

/**
 * Whoever writes to Tova goes on writing, whatever happens in between. The box around such words bears `data-words`:
 * what is pressed in it leaves them the keyboard, as does every button that the mouse presses while one writes, and a
 * letter that nothing else would take goes into them. Fields, lists and frames keep the keyboard that they were given.
 */
export function keepWriting(): void {
  const noteWriting = () => {
    writing = wordsAround(document.activeElement);
  };
  document.addEventListener('mousedown', noteWriting, true);
  document.addEventListener('click', goOnAfterPress, true);
  document.addEventListener('keydown', takeStrayLetter, true);
}
