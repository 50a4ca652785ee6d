/** Has the keyboard only to be pressed with it. */
const onlyPressed = ':is(button, a, summary):not([role]), [role="button"]';
/** Has no use for letters, unlike fields and lists: tabs and choices are moved through by arrow keys. */
const withoutLetters = `${onlyPressed}, [role="tab"], [role="radio"], .modal`;

/** The words that were being written as the mouse was pressed. */
let writing: HTMLElement | undefined;

function goOnWhilePressing(event: MouseEvent): void {
  const { activeElement } = document;
  const isWriting = activeElement instanceof HTMLElement && activeElement.matches('[data-words] textarea');
  writing = isWriting ? activeElement : undefined;
  if (writing && event.target instanceof Element && event.target.closest(onlyPressed)) event.preventDefault();
}

/** A click into a text may begin a selection, and a drag has just made one. */
function isEmptyPlace(place: EventTarget | null): boolean {
  const parts = place instanceof Element ? [...place.childNodes] : [];
  return getSelection()?.type !== 'Range' && !parts.some((part) => part instanceof Text && part.data.trim());
}

function goOnAfterClick({ target }: MouseEvent): void {
  if (document.activeElement === document.body && isEmptyPlace(target))
    writing?.focus({ preventScroll: true });
}

const focusWordsIn = (place: ParentNode | null | undefined) =>
  place?.querySelector<HTMLElement>('[data-words] textarea')?.focus({ preventScroll: true });

/** A drop moves no keyboard, so that may still be in the preview. */
function goOnAfterDrop({ target }: DragEvent): void {
  if (target instanceof Element) focusWordsIn(target.closest('[data-words]'));
}

function takeStrayLetter({ key, ctrlKey, metaKey, altKey }: KeyboardEvent): void {
  // A space scrolls or presses.
  if (key.length !== 1 || key === ' ' || ctrlKey || metaKey || altKey) return;
  const { activeElement, body } = document;
  if (activeElement !== body && !activeElement?.matches(withoutLetters)) return;
  focusWordsIn([...document.querySelectorAll('.modal, .popover')].at(-1) ?? document);
}

/**
 * Whoever writes to Tova goes on writing, whatever happens in between. The box around such words bears `data-words`:
 * a button that the mouse presses and an empty place leave them the keyboard, what is dropped on the box gives it to
 * them, and so does a letter that nothing else would take. Fields, lists and frames keep the keyboard that they were given.
 */
export function keepWriting(): void {
  // Last of all: a menu that closes on it gives the words the keyboard back before the browser moves that.
  window.addEventListener('mousedown', goOnWhilePressing);
  document.addEventListener('click', goOnAfterClick, true);
  document.addEventListener('drop', goOnAfterDrop, true);
  document.addEventListener('keydown', takeStrayLetter, true);
}
