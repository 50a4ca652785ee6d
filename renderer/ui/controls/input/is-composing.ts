/** An input method uses Enter and Escape for itself while it puts characters together. */
export const isComposing = (event: KeyboardEvent): boolean => event.isComposing || event.keyCode === 229;
