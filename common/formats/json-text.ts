import { asObject, type JsonObject } from '../../shared/as-object.ts';

/** `undefined` for a text that is no JSON. */
export function parseJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

export const parseObject = (text: string | null): JsonObject | null => asObject(parseJson(text ?? ''));

/** A changed document, indented like the text it was read from. */
export const jsonLike = (original: string, document: unknown): string =>
  JSON.stringify(document, null, /^\{\r?\n([ \t]+)/.exec(original)?.[1] ?? 2);
