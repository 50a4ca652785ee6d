export function focusComposer(): void {
  document.querySelector<HTMLTextAreaElement>('.composer textarea')?.focus({ preventScroll: true });
}

/** The composer takes the keyboard, unless the person is busy elsewhere. */
export function offerComposerFocus(): void {
  requestAnimationFrame(() => {
    const focused = document.activeElement;
    if (!focused || focused === document.body || focused.closest('.sidebar')) focusComposer();
  });
}
