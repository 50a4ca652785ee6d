/** A changed document, indented like the text it was read from. */
export const jsonLike = (original: string, document: unknown): string =>
  JSON.stringify(document, null, /^\{\r?\n([ \t]+)/.exec(original)?.[1] ?? 2);
