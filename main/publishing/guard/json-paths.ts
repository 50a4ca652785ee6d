import { asObject, isJsonObject, type JsonObject } from '../../../shared/as-object.ts';

/** A value of a document that is no object, and the way to it. */
export interface Leaf {
  keys: string[];
  value: unknown;
  /** A text as it is, anything else as JSON. */
  text: string;
}

/** By their dotted paths. */
export function leavesOf(document: JsonObject, above: string[] = []): Map<string, Leaf> {
  return new Map(
    Object.entries(document).flatMap(([key, value]): [string, Leaf][] => {
      const keys = [...above, key];
      if (isJsonObject(value)) return [...leavesOf(value, keys)];
      return [
        [keys.join('.'), { keys, value, text: typeof value === 'string' ? value : JSON.stringify(value) }],
      ];
    }),
  );
}

/** A copy with this value at the end of the keys; `undefined` leaves it out of the document's text. */
export function withValue(document: JsonObject, [key, ...below]: string[], value: unknown): JsonObject {
  if (key === undefined) return document;
  if (below.length === 0) return { ...document, [key]: value };
  const inner = asObject(document[key]);
  return inner || value !== undefined
    ? { ...document, [key]: withValue(inner ?? {}, below, value) }
    : document;
}

/** Ends as the text it replaces did. */
export const textReplacing = (before: string | null, document: JsonObject): string =>
  JSON.stringify(document, null, 2) + (before === null || before.endsWith('\n') ? '\n' : '');
