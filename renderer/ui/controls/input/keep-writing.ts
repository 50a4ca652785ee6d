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

/** The words that have the keyboard because nothing else took it: an input method needs them before the first letter. */
let idle: ReturnType<typeof wordsAround>;
const readingKey = /^( |Arrow.*|Page.*|Home|End)$/;

/** Who has the keyboard, or gets it back in a moment: whatever takes it now has it from there. */
export const keyboardHolder = (): Element | null => returning ?? document.activeElement;

/** A click into a text may begin a selection, and a drag has just made one. */
function isEmptyPlace(place: EventTarget | null): boolean {
  const parts = place instanceof Element ? [...place.childNodes] : [];
  return getSelection()?.type !== 'Range' && !parts.some((part) => part instanceof Text && part.data.trim());
}

function goOnAfterPress({ target }: MouseEvent): void {
  const { activeElement: pressed, body } = document;
  const isNothing = pressed === body && isEmptyPlace(target);
  if (!isNothing && !pressed?.matches(onlyPressed)) return;
  returning = wordsAround(pressed) ?? writing;
  idle = isNothing ? returning : undefined;
  // Not before the press has done its work: it could open no file dialog once a field has the keyboard.
  setTimeout(() => {
    const isLeft = document.activeElement === pressed || document.activeElement === body;
    if (isLeft) returning?.focus({ preventScroll: true });
    returning = undefined;
  });
}

/** A drop moves no keyboard, so that may still be in the preview. */
function goOnAfterDrop({ target }: DragEvent): void {
  if (target instanceof Element) wordsAround(target)?.focus({ preventScroll: true });
}

function takeStrayLetter({ key, ctrlKey, metaKey, altKey }: KeyboardEvent): void {
  writing = undefined;
  if (readingKey.test(key)) idle?.blur();
  idle = undefined;
  // A space scrolls or presses.
  if (key.length !== 1 || key === ' ' || ctrlKey || metaKey || altKey) return;
  const { activeElement, body } = document;
  if (activeElement !== body && !activeElement?.matches(withoutLetters)) return;
  const open = [...document.querySelectorAll('.modal, .popover')].at(-1) ?? document;
  open.querySelector<HTMLElement>('[data-words] textarea')?.focus({ preventScroll: true });
}

/**
 * Whoever writes to Tova goes on writing, whatever happens in between. The box around such words bears `data-words`:
 * what is pressed in it or dropped on it leaves them the keyboard, as does every button that the mouse presses while one
 * writes, and a letter that nothing else would take goes into them. Fields, lists and frames keep the keyboard that they were given, and
 * after a click on an empty place the keys by which one reads are for that.
 */
export function keepWriting(): void {
  const noteWriting = () => {
    writing = wordsAround(document.activeElement);
    idle = undefined;
  };
  // Last of all: a menu that closes on it gives the words the keyboard back before the browser moves that.
  window.addEventListener('mousedown', noteWriting);
  document.addEventListener('click', goOnAfterPress, true);
  document.addEventListener('drop', goOnAfterDrop, true);
  document.addEventListener('keydown', takeStrayLetter, true);
}
