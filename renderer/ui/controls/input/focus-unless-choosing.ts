/** For the `ref` of a field that a choice has brought. Who walks through choices with the arrow keys keeps the keyboard. */
export function focusUnlessChoosing(field: HTMLInputElement | HTMLTextAreaElement | null): void {
  if (!field || document.querySelector('[role="radio"]:focus-visible, [type="radio"]:focus-visible')) return;
  field.focus();
  field.setSelectionRange(field.value.length, field.value.length);
}
