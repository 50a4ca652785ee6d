export type JsonObject = Record<string, unknown>;

export const isJsonObject = (value: unknown): value is JsonObject =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** A changed document, indented like the text it was read from. */
export const jsonLike = (original: string, document: unknown): string =>
  JSON.stringify(document, null, /^\{\r?\n([ \t]+)/.exec(original)?.[1] ?? 2);
