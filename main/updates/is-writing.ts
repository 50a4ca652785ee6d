/** Runs in the page: whether a restart would take a dialog or words away that are nowhere but on the screen. */
export function isWriting(): boolean {
  // Other fields, such as a preview's address, are never empty.
  const fields = document.querySelectorAll<HTMLInputElement>('textarea, [type="email"], [type="password"]');
  const words = [...fields].some(({ value, readOnly }) => !readOnly && value.trim() !== '');
  return words || document.querySelector('[aria-modal="true"]') !== null;
}
