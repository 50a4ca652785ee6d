export interface Edit {
  old_text: string;
  new_text: string;
}

/**
 * The text after all edits, each made on the outcome of those before it. Fails when one of them can't be made. A model
 * that has written a file may quote it from memory, and not `asRead`.
 */
export function applyEdits(
  original: string,
  edits: readonly Edit[],
  path: string,
  asRead: (words: string) => string,
): string {
  const isOneOfSeveral = edits.length > 1;
  const untouched = isOneOfSeveral ? ' (no changes were written)' : '';
  // A model writes plain line breaks, whatever it has read.
  const isFromWindows = original.includes('\r\n') && !/(?<!\r)\n/.test(original);
  const asInFile = (words: string) => (isFromWindows ? words.replace(/\r?\n/g, '\r\n') : words);
  let text = original;
  for (const [index, edit] of edits.entries()) {
    const failure = (why: string) =>
      new Error(`edit failed: ${isOneOfSeveral ? `edit #${index + 1}: ` : ''}${why}`);
    if (!edit.old_text) throw failure(`old_text is empty in ${path}`);
    const quoted = asInFile(edit.old_text);
    const around = text.split(text.includes(quoted) ? quoted : asRead(quoted));
    const found = around.length - 1;
    if (found === 0) throw failure(`old_text not found in ${path}${untouched}`);
    if (found > 1) throw failure(`old_text occurs ${found} times in ${path}, make it unique${untouched}`);
    text = around.join(asInFile(edit.new_text));
  }
  return text;
}
